/*
 * Opens the history of a skill in a whole app and checks viewing, restoring and failed reads
 * against a simulated site. `open` builds a small host with a button that shows the dialog, so a
 * test can close it and open it again. The tests compare what is on the screen with what the site
 * received or stored, and with the restored texts that the host collected in `told`.
 */
import { agentSkillAddress } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { recordText } from '@velmora/core/history/history-record';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { SHARED_SKILLS, skillParts } from '@velmora/test-kit/site/shared-skills';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { HistoryBodyView } from './history-body-view';
import { HistoryDialog, type HistoryDialogProps } from './history-dialog';
import { HistoryFields } from './history-fields';

const hook = (name: string) => screen.getByTestId(`history-${name}`);

/**
 * `props` are spread last over the defaults, so a test can replace the address or the way a record
 * is drawn. The dialog is not open yet on return, which leaves time to disturb the site before
 * `show` starts the first read.
 */
async function open(props: Partial<HistoryDialogProps> = {}) {
  const told: string[] = [];
  function Host() {
    // Closing unmounts the dialog completely, so the next `show` starts with a new one.
    const [isOpen, setOpen] = useState(false);
    if (!isOpen) return <button onClick={() => setOpen(true)}>開啟紀錄</button>;
    return (
      <HistoryDialog
        basePath={agentSkillAddress('rota')}
        renderRecord={(record) => (
          <HistoryFields fields={[{ label: '內容', value: recordText(record, 'prompt') }]} />
        )}
        onRestored={(_, record) => told.push(recordText(record, 'prompt'))}
        onClose={() => setOpen(false)}
        {...props}
      />
    );
  }
  const { site } = await openApp({ app: Host, seed: ['roles'], data: SHARED_SKILLS });
  return { site, told, show: () => screen.getByRole('button', { name: '開啟紀錄' }).click() };
}

test('an old version can be viewed and restored, and the list then shows the restored version too', async () => {
  const { site, show, told } = await open({ canRestore: true });
  await show();
  await expect.element(hook('row').first()).toHaveTextContent('林怡君AI Agent：排班助理');
  await hook('row').getByText('起點').click();
  await expect.element(hook('content')).toHaveTextContent('第一版');
  await expectAccessible();

  // The first restore adds a row at the top. The second finds the same text already in place and
  // says so, but `onRestored` is still called, which is why `told` has '第一版' twice.
  await hook('restore').click();
  await expect.element(hook('row').first()).toHaveTextContent('的版本還原');
  await hook('restore').click();
  await expect.element(hook('nothing-to-do')).toBeVisible();
  expect([told, (await site.tables.agentSkills.get('rota'))?.words.prompt]).toEqual([
    ['第一版', '第一版'],
    '第一版',
  ]);
});

test('unsaved changes cause a question, and Escape closes only that question', async () => {
  const { site, show } = await open({ canRestore: true, dirty: true, restoreNote: () => '標題不會還原。' });
  await show();
  await hook('row').getByText('陳柏翰').click();
  await hook('restore').click();
  await expect
    .element(screen.getByRole('alertdialog'))
    .toHaveTextContent('表單裡有還沒儲存的改動，還原會把它們換掉。確定要還原嗎？標題不會還原。');
  // The next step clicks the restore button without calling `show` again, so the dialog must have
  // stayed open below the question.
  await userEvent.keyboard('{Escape}');
  expect(await site.askedFor(skillParts.history.restore)).toEqual([]);

  // An answer without a record but with a skipped part, to see that the user is told what was not
  // restored.
  await site.disturb({
    method: 'POST',
    path: skillParts.history.restore.path,
    answer: { body: { record: null, skipped: ['舊的技能'] } },
  });
  await hook('restore').click();
  // `exact` keeps the name from matching longer button names that contain 還原.
  await screen.getByRole('button', { name: '還原', exact: true }).click();
  await expect.element(hook('skipped')).toHaveTextContent('有些部分現在不能用了，所以沒有還原：舊的技能');
});

test('a failed read does not say that there is no version', async () => {
  const { site, show } = await open({ basePath: agentSkillAddress('minutes') });
  // Fails once. The second opening gets the real answer, an empty list, so the two messages can be
  // told apart.
  await site.disturb({ path: skillParts.history.list.path, times: 1, answer: { status: 502 } });
  await show();
  await expect.element(hook('error')).toHaveTextContent('讀不到版本紀錄。');
  await expect.element(hook('empty')).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await show();
  await expect.element(hook('empty')).toBeVisible();
});

test('each old body is shown read-only, without blocks that the editor does not know', async () => {
  // The oldest version gets no body at all, which must appear as one empty paragraph. The others
  // begin with a block of an unknown type, which must disappear without taking the paragraph after
  // it along.
  const bodyOf = (text: string) =>
    text === '第一版'
      ? null
      : {
          type: 'doc',
          content: [{ type: 'unknownBlock' }, { type: 'paragraph', content: [{ type: 'text', text }] }],
        };
  const { show } = await open({
    // The same `recordId` for all records, so only the changed content can make the editor show
    // another body.
    renderRecord: (record) => <HistoryBodyView recordId="same" body={bodyOf(recordText(record, 'prompt'))} />,
  });
  await show();
  // Takes only paragraphs directly inside an element that cannot be edited, so an editable body
  // would give an empty list.
  const lines = () =>
    [...(hook('body').query()?.querySelectorAll('[contenteditable=false] > p') ?? [])].map(
      (line) => line.textContent,
    );
  await hook('row').nth(0).click();
  await expect.poll(lines).toEqual(['第三版']);
  await expectAccessible();
  // The newest version is first, so the third row is '第一版', the one with the null body.
  await hook('row').nth(2).click();
  await expect.poll(lines).toEqual(['']);
  // `canRestore` was not passed, so there is no button for it.
  await expect.element(hook('restore')).not.toBeInTheDocument();
});
