/*
 * Runs the coding app in a browser against a simulated site and checks the side panel of a
 * conversation that works in a cloud sandbox. Each test opens the same example conversation
 * through `openSandbox`, then steers the site: `hold` keeps a request waiting until it is
 * released, and `disturb` replaces an answer until the returned function is called. `askedFor`
 * tells which requests reached the site. A hold has to be set before the press that sends the
 * request, and `arrived` is awaited before the test goes on, so that the order of events is fixed.
 */
import { environmentGitHubAccountEndpoint, sandboxEndpoints } from '@velmora/core/coding/sandbox-endpoints';
import { openCoding } from '@velmora/test-kit/coding/open-coding';
import type { RemoteSite } from '@velmora/test-kit/site/remote-site';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime, passTimeUntil } from '@velmora/test-kit/pass-time';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import CodingApp from '../coding-app';

/** Opens the example conversation whose sandbox contains changes. */
async function openSandbox(state: 'starting' | 'running', prepare?: (site: RemoteSite) => Promise<unknown>) {
  // The sandbox state is patched before the conversation is picked, so the panel meets the wanted
  // state when it opens. `prepare` is handed on to `openCoding` for changes to the site's data.
  const opened = await openCoding({ app: CodingApp, seed: ['coding'], prepare });
  const { id } = (await opened.site.tables.conversationSandboxes.all())[0]!;
  await opened.site.tables.conversationSandboxes.patch(id, { state });
  await opened.pick('免運門檻改成 800 元');
  return { ...opened, id };
}

async function removeGitHubAccount({ tables }: RemoteSite) {
  // Only the link from the Environments to the account is cleared. The account itself stays, so
  // the dialog still has one to offer.
  for (const { id } of await tables.work_folders.all())
    await tables.work_folders.patch(id, { github_credential_id: null });
}

test('a sandbox is read again until it has started, and not at all offline', async () => {
  const { site, id, changes, files, button } = await openSandbox('starting');
  for (const part of [changes, files]) await expect.element(part).toHaveTextContent('環境啟動中…');
  // The test presses nothing here, so a second request shows that the panel asks again by itself.
  await passTimeUntil(async () => (await site.askedFor(sandboxEndpoints.changes)).length > 1);

  await site.tables.conversationSandboxes.patch(id, { state: 'running' });
  await passTimeUntil(() => changes.element().textContent.includes('src/shipping.js'));
  await passTimeUntil(() => files.element().textContent.includes('README.md'));
  await expect.element(button('分支：main')).toBeEnabled();

  // The sandbox is still running, so what changes in the panel now comes from the lost connection
  // alone.
  setOnline(false);
  await expect.element(button('分支：需要連線才能查看')).toBeDisabled();
  await expect.element(button('Push')).toBeDisabled();
  await expect.element(files).toHaveTextContent('需要連線才能查看');
  setOnline(true);
  await expect.element(changes).toHaveTextContent('src/shipping.js');
});

test('after a gap in the connection the folder is read again, and the message stays', async () => {
  const { site, changes, files, message } = await openSandbox('running');
  await message.fill('免運 800 元');
  // Each `disturb` resolves to the function that ends it, so `gaps` holds one for the changes and
  // one for the files.
  const gaps = await Promise.all(
    [sandboxEndpoints.changes, sandboxEndpoints.files].map(({ path }) =>
      site.disturb({ path, answer: { status: 502 } }),
    ),
  );
  for (const part of [changes, files]) {
    await part.getByRole('button', { name: '重新整理' }).click();
    await passTimeUntil(() => part.element().textContent.includes('需要連線才能查看'));
  }
  await expect.element(message).toHaveValue('免運 800 元');

  // The refresh buttons are not pressed again after the gap, so the lists have to come back by
  // themselves.
  for (const end of gaps) await end();
  await passTimeUntil(() => changes.element().textContent.includes('src/shipping.js'));
  await passTimeUntil(() => files.element().textContent.includes('README.md'));
});

test('a step that is pressed while the site restarts waits for the site', async () => {
  const { site, changes, message, button } = await openSandbox('running');
  await message.fill('免運 800 元');
  // Commit first asks whether something is working in the sandbox, and that is the request which
  // fails here.
  const comeBack = await site.disturb({ path: sandboxEndpoints.working.path, answer: { status: 503 } });
  await button('Commit').click();
  // Waits until the press has met the 503. Without this the site could be back before the request,
  // and the test would prove nothing about waiting.
  await expect.poll(() => site.askedFor(sandboxEndpoints.working)).not.toHaveLength(0);
  await comeBack();
  // Commit was pressed only once, so an empty list and an empty message show that this one press
  // was carried through.
  await passTimeUntil(() => changes.element().textContent.includes('沒有還沒 commit 的變更。'));
  await expect.element(message).toHaveValue('');
});

test('the changes and the message of one sandbox are never shown for another', async () => {
  const { screen, site, changes, files, message, pick } = await openSandbox('running');
  await message.fill('免運 800 元');

  // Keeps the read for the next conversation open, which gives the test time to look at the panel
  // between the two sandboxes.
  const held = await site.hold(sandboxEndpoints.changes);
  await pick('網站要怎麼部署');
  await held.arrived();
  await expect.element(changes.getByTestId('section-loading')).toBeVisible();
  // The message must be gone while the new read is still waiting, not only once its answer has
  // come.
  await expect.element(message).not.toBeInTheDocument();
  await held.release();
  await expect.element(changes).toHaveTextContent('這段對話還沒有開始工作。');

  await expect.element(files).toHaveTextContent('這段對話還沒有開始工作。');
  // Sending a message gives this conversation work to do, so the note that nothing has started
  // must leave both parts.
  await screen.getByRole('textbox', { name: '輸入訊息' }).click();
  await userEvent.keyboard('列出檔案{Enter}');
  for (const part of [changes, files])
    await expect.element(part).not.toHaveTextContent('這段對話還沒有開始工作。');

  // Going back shows that the message was kept for its own conversation and not thrown away.
  await pick('免運門檻改成 800 元');
  await expect.element(message).toHaveValue('免運 800 元');
});

test('a Commit message that was typed while the changes could not be read stays when they are read', async () => {
  const { site, changes, message, pick } = await openSandbox('running');
  const comeBack = await site.disturb({ path: sandboxEndpoints.changes.path, answer: { status: 429 } });
  // This conversation is opened while its changes cannot be read, and the message is typed in that
  // state. The later refresh must not replace the box with an empty one.
  await pick('網站要怎麼部署');
  await message.fill('免運 800 元');
  await comeBack();
  await changes.getByRole('button', { name: '重新整理' }).click();
  await expect.element(changes).toHaveTextContent('這段對話還沒有開始工作。');
  await expect.element(message).toHaveValue('免運 800 元');
});

test('the first Push asks for a GitHub account, and then 建立 PR opens the page of the branch', async () => {
  const { screen, button, message, openedOutside } = await openSandbox('running', removeGitHubAccount);
  await message.fill('免運 800 元');
  await button('Commit').click();
  // The emptied message shows that the commit has succeeded, so Push is pressed only after it.
  await expect.element(message).toHaveValue('');
  await button('Push').click();
  await expect.element(button('yijun-lin')).toBeVisible();
  await button('yijun-lin').click();

  // The push goes on after the account is picked, without a second press of Push.
  await passTimeUntil(() => screen.getByText('已 push 到 origin/main').query());
  await button('建立 PR').click();
  expect(openedOutside).toEqual([expect.stringContaining('/harbour-books/shop/compare/main')]);
});

test('a first Push that is refused after the person has opened another conversation is told', async () => {
  const { screen, site, button, pick } = await openSandbox('running', removeGitHubAccount);
  const held = await site.hold(sandboxEndpoints.push);
  await button('Push').click();
  // The push must be on its way before the other conversation is opened, or the refusal would not
  // arrive late.
  await held.arrived();
  await pick('網站要怎麼部署');
  // Makes sure that the panel which started the push is gone before the refusal is let through.
  await expect.element(button('Push')).not.toBeInTheDocument();
  await held.release();
  await expect.element(screen.getByText('這個環境還沒有 GitHub 帳號。')).toBeVisible();
});

test('the question for a GitHub account does not take what is typed during the first Push', async () => {
  const { screen, site, button } = await openSandbox('running', removeGitHubAccount);
  const held = await site.hold(sandboxEndpoints.push);
  await button('Push').click();
  await held.arrived();
  const box = screen.getByRole('textbox', { name: '輸入訊息' });
  await box.click();
  await userEvent.keyboard('list');
  await held.release();
  await expect.element(screen.getByText('這個環境還沒有 GitHub 帳號。')).toBeVisible();
  // The box is not clicked again. If the dialog had taken the focus, these keys would go elsewhere
  // and the box would hold only 'list'.
  await userEvent.keyboard(' files');
  await expect.element(box).toHaveTextContent('list files');
});

test('a Push that never ends is followed on, but after a while holds back no other step', async () => {
  const { screen, site, button } = await openSandbox('running');
  // The push itself is accepted, but each question about its progress is answered with 'pushing'
  // until `endPushing` is called.
  const endPushing = await site.disturb({
    path: sandboxEndpoints.pushRun.path,
    answer: { status: 200, body: { state: 'pushing' } },
  });
  await button('Push').click();
  await expect.poll(() => site.askedFor(sandboxEndpoints.push)).toHaveLength(1);
  await expect.element(button('Push')).toBeDisabled();
  // 15 * 60_000 is 900,000 ms, or 15 minutes, after which the button must be free although the
  // push has not ended.
  await passTime(15 * 60_000);
  await expect.element(button('Push')).toBeEnabled();
  await endPushing();
  // The success is still told after the button was freed, so the push was being followed all
  // along.
  await passTimeUntil(() => screen.getByText('已 push 到 origin/main').query());
});

test('if the account cannot be saved, the reason is shown, nothing is pushed and the dialog stays open', async () => {
  const { screen, site, button } = await openSandbox('running', removeGitHubAccount);
  await button('Push').click();
  const held = await site.hold(environmentGitHubAccountEndpoint);
  await button('yijun-lin').click();
  await held.arrived();
  // The account is removed while the request to save it is held, so it was still on offer when
  // picked but is gone when the site handles the request.
  await site.tables.credentials.remove('github-lin');
  await held.release();

  await expect.element(screen.getByText('找不到這個 GitHub 帳號。')).toBeVisible();
  // An enabled row shows that the dialog is still open and that the failed save has freed it for
  // another try.
  await expect.element(button('yijun-lin')).toBeEnabled();
  // The one request is the first Push, which led to the question. A push after the failed save
  // would make it two.
  await expect.poll(() => site.askedFor(sandboxEndpoints.push)).toHaveLength(1);
});

test('nothing is pushed if the person cancels while the account is being saved', async () => {
  const { screen, site, button } = await openSandbox('running', removeGitHubAccount);
  await button('Push').click();
  const held = await site.hold(environmentGitHubAccountEndpoint);
  await button('yijun-lin').click();
  await held.arrived();
  // The dialog closes while the save is under way, so its result arrives when nobody is asking any
  // more.
  await button('取消').click();
  await held.release();

  // Gives a late result some frames to show its effect before the test checks that there is none.
  await nextFrames();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  // A second Push would first ask whether a Subtask works there.
  await expect.poll(() => site.askedFor(sandboxEndpoints.working)).toHaveLength(1);
});

test('an account that is still being saved answers no later question', async () => {
  const { screen, site, button } = await openSandbox('running', removeGitHubAccount);
  await button('Push').click();
  const held = await site.hold(environmentGitHubAccountEndpoint);
  await button('yijun-lin').click();
  await held.arrived();
  await button('取消').click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  // Raises a second question while the save for the first is still held. Its rows are enabled,
  // because the new dialog starts with no account being saved.
  await button('Push').click();
  await expect.element(button('yijun-lin')).toBeEnabled();
  await held.release();

  // Waits until the first choice is really stored, as the checks below mean something only after
  // the late save has ended.
  await expect
    .poll(async () => (await site.tables.work_folders.all()).some((row) => row.github_credential_id))
    .toBe(true);
  await nextFrames();
  await expect.element(button('yijun-lin')).toBeEnabled();
  // The two requests are the two presses of Push. A third would mean that the late save had
  // answered the second question.
  expect(await site.askedFor(sandboxEndpoints.push)).toHaveLength(2);
});

test('a person without a GitHub account is sent to 憑證', async () => {
  const { screen, site, button, path } = await openSandbox('running', removeGitHubAccount);
  // With the only account it could offer gone, the dialog shows the link to the credentials page
  // instead of rows.
  await site.tables.credentials.remove('github-lin');
  await button('Push').click();
  await screen.getByRole('link', { name: '前往「憑證」' }).click();
  await expect.poll(path).toBe('/settings/credentials');
  // Following the link must also close the dialog, which would otherwise stay above the settings
  // page.
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
});
