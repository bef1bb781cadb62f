/*
 * Runs the permission window in a browser against a seeded practice site and checks what the user
 * sees, which requests are sent and what ends up stored. `open` mounts a small host and returns
 * the handles for a test: the site, the questions asked, the callbacks told and a way to show the
 * window. The short helpers below it find elements by test id or accessible name. Tests often
 * check the screen, the requests and the tables one after the other, so the order of steps
 * matters.
 */
import { agentSkillAddress } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import {
  EXECUTOR_MOVE_NONE,
  EXECUTOR_MOVE_SECTIONS,
  executorMoveListLine,
} from '@velmora/core/permission/move-words';
import { noneWords } from '@velmora/core/async/read';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { SEEDED_CUSTOM_AGENTS } from '@velmora/test-kit/site/custom-agents';
import { SHARED_SKILLS, skillParts } from '@velmora/test-kit/site/shared-skills';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { PermissionWindow } from './permission-window';
import { SEEDED_PROJECTS } from '../../../../practice-site/src/features/people/seeded-projects';

/**
 * The requests behind the window. Tests use them to count calls, to hold an answer back or to make
 * a path fail.
 */
const { read, save, candidates } = skillParts.permissions;
/**
 * One grant of each kind. The order counts: several tests drop the first one, `wu`, with
 * `slice(1)` and compare the rest in place.
 */
const GRANTS = [
  { kind: 'user', id: 'wu', words: ['view'] },
  { kind: 'role', id: 'atrium-design', words: ['edit'] },
  { kind: 'agent', id: SEEDED_CUSTOM_AGENTS.quotes, words: ['view'] },
  { kind: 'workflow', id: 'weekly', words: ['view'] },
];

/**
 * `lin` owns the skill and may change everything; `chen` is used for the view without those
 * rights.
 */
async function open(as = 'lin') {
  // Collects the callbacks in the order they arrive, so a test can tell a save before closing from
  // one after it.
  const told: string[] = [];
  // The window is mounted only while open, so showing it again starts with a fresh draft and a new
  // read.
  function Host() {
    const [isOpen, setOpen] = useState(false);
    if (!isOpen) return <button onClick={() => setOpen(true)}>開啟權限</button>;
    return (
      <PermissionWindow
        address={`${agentSkillAddress('rota')}/permissions`}
        title="權限"
        testName="sample"
        emptyNote={noneWords('沒有對象。')}
        move={{
          sections: EXECUTOR_MOVE_SECTIONS,
          none: EXECUTOR_MOVE_NONE,
          listLine: (_, to) => executorMoveListLine(to),
        }}
        onSaved={() => told.push('saved')}
        onClose={() => {
          told.push('closed');
          setOpen(false);
        }}
      />
    );
  }
  const { site, asked } = await openApp({
    app: Host,
    as,
    seed: ['roles', 'custom-agents'],
    data: {
      ...SHARED_SKILLS,
      grantLists: [{ id: 'skill:rota', grants: GRANTS }],
      workflows: [
        {
          id: 'weekly',
          name: '每週報告',
          ownerId: 'wu',
          projectId: SEEDED_PROJECTS.harbour,
          isActive: false,
          deletedAt: null,
        },
      ],
    },
  });
  // Reads the table of the site, not the screen, so it proves what was really saved.
  const stored = async () => (await site.tables.grantLists.get('skill:rota'))?.grants;
  return { site, asked, told, stored, show: () => press('開啟權限') };
}

const hook = (name: string) => screen.getByTestId(`permission-${name}`);
/**
 * Without `exact`, a name also matches as part of a longer one, such as 儲存 in 儲存中….
 */
const press = (name: string) => screen.getByRole('button', { name, exact: true }).click();
/**
 * Here `exact` separates the box for a new grant, 擁有權限, from those in the rows, such as 設計 的擁有權限.
 */
const wordsBox = (name: string) => screen.getByRole('combobox', { name, exact: true });
/**
 * Joins name, kind and permissions of each row and leaves out the cell with the remove button. It
 * reads the screen once and does not wait.
 */
const rows = () =>
  hook('row')
    .elements()
    .map((row) =>
      [...row.children]
        .slice(0, 3)
        .map((cell) => cell.textContent)
        .join(' '),
    );

async function choose(box: string, option: string) {
  await hook(box).click();
  await screen.getByRole('option', { name: option }).click();
}

/**
 * Escape closes the list of checkboxes, while the window behind it stays open for the next step.
 */
async function tick(box: string, word: string) {
  await wordsBox(box).click();
  await screen.getByRole('checkbox', { name: word }).click();
  await userEvent.keyboard('{Escape}');
}

test('a move asks first and is sent once, and an error keeps the window open and is shown there', async () => {
  const { site, show, told } = await open();
  await show();
  await choose('place-pick', '港邊書店');
  await press('儲存');
  await expect.element(hook('move-list')).toHaveTextContent('權限清單會換成「港邊書店」的預設清單。');
  await expect.element(hook('move-agents')).toHaveTextContent('估價助理');
  await expect.element(hook('move-workflows')).toHaveTextContent('每週報告');
  await expect.element(hook('move-no')).toHaveFocus();
  // Escape answers the question with no: the chosen place stays in the form, and neither a request
  // nor a callback follows.
  await userEvent.keyboard('{Escape}');
  await expect.element(hook('move-confirm')).not.toBeInTheDocument();
  await expect.element(hook('place-pick')).toHaveTextContent('港邊書店');
  expect([await site.askedFor(save), told]).toEqual([[], []]);

  // Refuses one PUT only, so the second attempt below goes through.
  await site.disturb({
    method: 'PUT',
    times: 1,
    answer: { status: 422, body: { errors: { place: ['專案已經滿了。'] } } },
  });
  // The question was cancelled before, so saving has to ask again.
  await press('儲存');
  await press('變更');
  await expect.element(hook('window-error')).toHaveTextContent('專案已經滿了。');
  await expect.poll(() => site.askedFor(save)).toHaveLength(1);

  // The old error disappears as soon as saving starts again, before the move is confirmed.
  await press('儲存');
  await expect.element(hook('window-error')).not.toBeInTheDocument();
  await press('變更');
  await expect.poll(() => told).toEqual(['saved', 'closed']);
  expect(await site.tables.agentSkills.get('rota')).toMatchObject({ projectId: SEEDED_PROJECTS.harbour });
});

test('a member with the same id as 所有專案成員 can be picked, and only that person is added', async () => {
  const { site, show, told, stored } = await open();
  // Checks the seed first, as the rest of the test counts on `chen` being a member of this
  // project.
  expect((await site.tables.projectMembers.where({ projectId: SEEDED_PROJECTS.atrium }))[1]?.personId).toBe(
    'chen',
  );
  await show();
  await choose('manage-candidate', '陳柏翰');
  // A person without a permission is not yet a complete grant.
  await expect.element(hook('manage-add')).toBeDisabled();
  await tick('擁有權限', '編輯');
  await press('新增');
  // Adding empties the grantee but keeps the permissions, ready for the next person.
  await expect.element(hook('manage-candidate')).toHaveValue('');
  await expect.element(hook('manage-words')).toHaveTextContent('編輯');
  expect(rows().at(-1)).toBe('陳柏翰 專案成員 編輯');
  await expectAccessible();

  // A grant that was deleted in another window is not restored.
  await site.tables.grantLists.put({ id: 'skill:rota', grants: GRANTS.slice(1) });
  await press('儲存');
  await expect.poll(() => told).toEqual(['saved', 'closed']);
  // The window still showed five rows, including `wu`. The stored list has the three grants left
  // by the other window plus the new one, so the save carried over the change and not the whole
  // list.
  expect(await stored()).toEqual([...GRANTS.slice(1), { kind: 'user', id: 'chen', words: ['edit'] }]);
});

test('儲存 asks first if a person was picked but not added', async () => {
  const { asked, site, show, told } = await open();
  await show();
  await choose('manage-candidate', '陳柏翰');
  await tick('擁有權限', '編輯');
  await press('儲存');
  await expect.poll(() => asked[0]?.question).toContain('陳柏翰');
  // Declining sends nothing and closes nothing, and the next save asks again instead of
  // remembering the answer.
  asked[0]!.answer(false);
  await press('儲存');
  await expect.poll(() => asked).toHaveLength(2);
  expect([told, await site.askedFor(save)]).toEqual([[], []]);
  asked[1]!.answer(true);
  await expect.poll(() => told).toEqual(['saved', 'closed']);
  // Two presses of 儲存 gave two questions; accepting the second one led to no third.
  expect(asked).toHaveLength(2);
});

test('a grant keeps at least one permission, and a grant to somebody who is no longer offered can only be removed', async () => {
  const { show } = await open();
  await show();
  await wordsBox('設計 的擁有權限').click();
  const view = screen.getByRole('checkbox', { name: '檢視' });
  // This role was granted only `edit`, yet 檢視 is ticked because editing includes viewing.
  await expect.element(view).toBeChecked();
  // Unticks 編輯. What remains is 檢視 as the last permission, so its box becomes disabled.
  await screen.getByRole('checkbox', { name: '編輯' }).click();
  await expect.element(view).toBeDisabled();
  await userEvent.keyboard('{Escape}');

  // The row of the workflow has no box for permissions, only text and a remove button.
  await expect.element(wordsBox('每週報告 的擁有權限')).not.toBeInTheDocument();
  await press('移除 每週報告');
  expect(rows()).toEqual(['吳思穎 其他用戶 檢視', '設計 專案角色 檢視', '估價助理 AI Agent 檢視']);
});

test('anybody can be found by their full email address, as a grantee or as the new owner', async () => {
  const { site, show, told, stored } = await open();
  await show();
  // For this kind, people are searched by email address instead of being listed.
  await choose('manage-kind', '所有用戶');
  await hook('manage-candidate').fill('lin@velmora.example');
  // The owner is found but not offered as a grantee; a line gives the reason.
  await expect.element(screen.getByText('這個人是擁有者')).toBeVisible();
  await hook('manage-candidate').fill('Mail@velmora.example');
  await screen.getByRole('option', { name: '電子郵件未驗證的人' }).click();
  await tick('擁有權限', '檢視');
  await press('新增');

  await expect.element(hook('owner-mode')).toHaveTextContent('專案成員');
  await choose('owner-mode', '所有用戶');
  // Changing the way to search does not clear the current owner.
  await expect.element(hook('owner-pick')).toHaveValue('林怡君');
  await hook('owner-pick').fill('wu@velmora.example');
  await screen.getByRole('option', { name: '吳思穎' }).click();
  await press('儲存');
  await expect.poll(() => told).toEqual(['saved', 'closed']);
  expect(await site.tables.agentSkills.get('rota')).toMatchObject({ ownerId: 'wu' });
  // `wu` had a grant and is now the owner, so that grant is gone from the stored list.
  expect(await stored()).toEqual([...GRANTS.slice(1), { kind: 'user', id: 'mail', words: ['view'] }]);
});

test('an editor who is not the owner sees everything as text', async () => {
  const { site, show } = await open('chen');
  await show();
  await expect.element(hook('owner')).toHaveTextContent('林怡君');
  await expect.element(hook('place')).toHaveTextContent('中庭改造');
  await expect.element(hook('window-close')).toBeVisible();
  // All four grants are visible, the panel has no button or input, and the candidates were not
  // even requested.
  expect([
    rows().length,
    (await hook('panel').findElement()).querySelector('button, input'),
    await site.askedFor(candidates),
  ]).toEqual([4, null, []]);
});

test('after a failed read only 再試一次 and 關閉 are offered; without candidates the list can still be saved', async () => {
  const { site, show, told, stored } = await open();
  await site.disturb({ path: read.path, times: 1, answer: { status: 500 } });
  // Has no `times`, so the candidates also fail when the window is opened again, unlike the read
  // above, which fails once.
  await site.disturb({ path: candidates.path, answer: { status: 500 } });
  await show();
  // The pattern is anchored at both ends: the panel may contain nothing but the error and the
  // button to try again.
  await expect.element(hook('panel')).toHaveTextContent(/^讀不到權限清單，請重新開啟。再試一次$/);
  await hook('window-close').click();

  await show();
  await expect.element(hook('candidates-failed')).toBeVisible();
  await press('移除 吳思穎');
  // If the window is closed while it saves, it still reports the save, but does not call `onClose` again.
  const held = await site.hold(save);
  await press('儲存');
  await expect.element(screen.getByRole('button', { name: '儲存中…' })).toBeDisabled();
  await press('取消');
  await held.arrived();
  await held.release();
  // The first `closed` comes from the window whose read failed, the second from 取消 during the
  // save. `saved` follows after the answer is released, with no third `closed`.
  await expect.poll(() => told).toEqual(['closed', 'closed', 'saved']);
  expect(await stored()).toEqual(GRANTS.slice(1));

  // An error after the window was closed is shown in a toast.
  await show();
  await site.disturb({
    method: 'PUT',
    times: 1,
    answer: { status: 422, body: { message: '專案已經滿了。' } },
  });
  // The answer is held back so that the window is surely closed before the refusal arrives.
  const refused = await site.hold(save);
  await press('儲存');
  await press('取消');
  await refused.arrived();
  await refused.release();
  await expect.element(screen.getByText('「權限」：專案已經滿了。')).toBeVisible();
});
