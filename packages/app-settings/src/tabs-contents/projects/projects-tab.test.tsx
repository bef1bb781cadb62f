/*
 * Browser tests of the project list and of the ways into and out of it: creating, accepting an
 * invitation, asking to join and losing access. They hold or disturb requests to the practice site
 * to fix the order of events, and change its tables directly to alter a membership behind the
 * app's back.
 */
import { projectEndpoints } from '@velmora/core/settings/new-project-requests';
import { profileEndpoints } from '@velmora/core/settings/project/profile/profile-requests';
import { projectDetailPath } from '@velmora/core/settings/settings-tabs';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { MARKET } from '../../../../../practice-site/src/features/projects/seed';
import SettingsApp from '../../settings-app';

const LIST = '/settings/projects';

test('a new project opens, unless the dialog was closed before the site had created it', async () => {
  const { screen, site, path, asked } = await openApp({ app: SettingsApp, at: LIST, seed: ['projects'] });
  // Escape during a request raises a question, which lands in `asked`. Popping it leaves the list
  // empty, so a second call can again wait for exactly one.
  const closeAnyhow = async () => {
    await userEvent.keyboard('{Escape}');
    await expect.poll(() => asked).toHaveLength(1);
    asked.pop()!.answer(true);
    await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  };
  const add = screen.getByRole('button', { name: '新增專案' });
  const heading = screen.getByRole('heading', { level: 1 });
  const held = await site.hold(projectEndpoints.add);

  await add.click();
  await expect.element(screen.getByRole('textbox', { name: '專案名稱' })).toHaveFocus();
  await expectAccessible();
  await userEvent.keyboard('設計組{Enter}');
  await held.arrived();
  await closeAnyhow();
  // A second dialog is opened while the first project is still being created.
  await add.click();
  await userEvent.keyboard('行銷');
  // The late answer must add 設計組 to the list without opening it or disturbing the half-typed name.
  await held.release();
  await expect.element(screen.getByRole('link', { name: '設計組' })).toBeInTheDocument();
  expect(path()).toBe(LIST);
  // Completes 行銷 to 行銷組, which shows that the text and the focus survived. This dialog is still
  // open on success, so its project opens.
  await userEvent.keyboard('組{Enter}');
  await expect.element(heading).toHaveTextContent('專案 › 行銷組');

  await heading.getByRole('link').click();
  await screen.getByRole('link', { name: '週末市集' }).click();
  await expect.element(heading).toHaveTextContent('專案 › 週末市集');

  await heading.getByRole('link').click();
  const refused = await site.hold(projectEndpoints.add);
  // Fails one creation. With the dialog already closed, the error has to appear outside it and
  // name the project.
  await site.disturb({ method: 'POST', path: projectEndpoints.add.path, answer: { status: 500 }, times: 1 });
  await add.click();
  await userEvent.keyboard('企劃組{Enter}');
  await refused.arrived();
  await closeAnyhow();
  await refused.release();
  await expect.element(screen.getByText('「企劃組」：建立專案失敗')).toBeVisible();
});

test('the documents app knows at once of a project that was created here', async () => {
  const { screen, store, connect } = await openApp({ app: SettingsApp, at: LIST, seed: ['projects'] });
  await connect();
  // Reads the answer stored in the local database, which is what the documents app goes by.
  const reach = async () =>
    (await store.powerSync()!.get<{ answer: string }>('SELECT answer FROM page_reach')).answer;
  // Waits for a project that already exists, so the later match on 設計組 must come from an update.
  await expect.poll(reach).toContain('週末市集');
  await screen.getByRole('button', { name: '新增專案' }).click();
  await expect.element(screen.getByRole('textbox', { name: '專案名稱' })).toHaveFocus();
  await userEvent.keyboard('設計組{Enter}');
  await expect.element(screen.getByRole('heading', { level: 1 })).toHaveTextContent('專案 › 設計組');
  await expect.poll(reach).toContain('設計組');
});

test('an invitation accepted with Enter adds its project, and the focus stays beside it', async () => {
  const { screen } = await openApp({ app: SettingsApp, at: LIST, as: 'chen' });
  const accept = screen.getByRole('button', { name: '加入', exact: true });
  await expect.element(accept).toBeVisible();
  // Focused by hand so that Enter, not a click, accepts the invitation.
  ((await accept.findElement()) as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  const project = screen.getByRole('link', { name: '港邊書店' });
  await expect.element(project).toBeVisible();
  await expect.element(accept).not.toBeInTheDocument();
  // A browser drops the focus to the body when the focused element is removed. Here it must move
  // to an element that holds the new project's link, or to the link itself.
  expect(document.activeElement).not.toBe(document.body);
  expect(document.activeElement!.contains(await project.findElement())).toBe(true);
});

test('if the owner must accept a request to join a project, the person is told so and stays on the list', async () => {
  const { screen, site, path } = await openApp({ app: SettingsApp, at: LIST, as: 'wu' });
  await screen.getByRole('button', { name: '新增專案' }).click();
  await screen.getByRole('tab', { name: '加入專案' }).click();
  await screen.getByRole('searchbox', { name: '搜尋專案名稱' }).click();
  await userEvent.keyboard('中庭');
  // Waits until the search has filtered the results before pressing a button in them.
  await expect.element(screen.getByRole('dialog').getByText('港邊書店')).not.toBeInTheDocument();
  await screen.getByRole('button', { name: '申請加入' }).click();
  await expect.element(screen.getByText('已送出加入「中庭改造」的申請')).toBeVisible();
  // The person is still on the list, and exactly one request was sent.
  expect([path(), (await site.askedFor(projectEndpoints.askToJoin)).length]).toEqual([LIST, 1]);
});

test('a person who loses access to a project is led back to the list, even from an old bookmark', async () => {
  const { screen, site, path, router } = await openApp({
    app: SettingsApp,
    at: `/settings/projects/${MARKET.project}`,
    as: 'wu',
    seed: ['projects'],
  });
  // 吳 can read this project but not edit it: both boxes are disabled and no save button is drawn.
  await expect.element(screen.getByRole('textbox', { name: '專案名稱' })).toBeDisabled();
  await expect.element(screen.getByRole('textbox', { name: '專案代號' })).toBeDisabled();
  await expect.element(screen.getByRole('button', { name: '儲存' })).not.toBeInTheDocument();
  await expectAccessible();

  const membership = { projectId: MARKET.project, personId: 'wu' };
  // Keeps the row so that the membership can be put back for the second half.
  const [removed] = await site.tables.projectMembers.where(membership);
  // The app is not told of this change; it finds out when the next tab is opened.
  await site.tables.projectMembers.removeWhere(membership);
  await screen.getByRole('tab', { name: 'AI Agent' }).click();
  await expect.poll(path).toBe(LIST);

  await site.tables.projectMembers.put(removed!);
  await router.navigate(projectDetailPath(MARKET.project, 'ai-agent'));
  await expect.element(screen.getByRole('textbox', { name: '專案指示' })).toBeVisible();
  await site.tables.projectMembers.removeWhere(membership);
  await screen.getByRole('tab', { name: '角色' }).click();
  await expect.poll(path).toBe(LIST);
  // Stands for the old bookmark: the address is opened directly after access is gone.
  await router.navigate(projectDetailPath(MARKET.project));
  await expect.poll(path).toBe(LIST);
  // More than one read shows that the app asked the site again and did not rely only on its first
  // answer.
  expect((await site.askedFor(profileEndpoints.read)).length).toBeGreaterThan(1);
});
