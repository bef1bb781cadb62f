/*
 * Tests the dialogs that create and edit an internal chat, in a browser with the whole
 * conversation app and a practice site. The site can be made to fail, to lose a response or to
 * hold a request until `release`, which lets a test act while the request is under way. Results
 * are read on the screen, in the bodies of the requests and in the site's tables. Several tests
 * follow the words typed for a chat that does not exist yet through failures, other chats and
 * another app.
 */
import { conversationEndpoints as endpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { UNSAVED_BOX_QUESTION } from '@velmora/core/settings/settings-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { firstBoxes } from '@velmora/hooks/conversation/flows/create-internal-conversation';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { chatScreen, SEEDED_CHATS as CHATS } from '@velmora/test-kit/conversation/conversation-screen';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { withMotion } from '@velmora/test-kit/with-motion';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import ConversationApp from '../conversation-app';

withMotion();

const { row, title, button } = chatScreen;
/**
 * The dialogs are told apart by their accessible names, because both have fields such as the name
 * of the channel and the checkboxes of people.
 */
const creating = page.getByRole('dialog', { name: '建立內部對話' });
const editing = page.getByRole('dialog', { name: '編輯頻道' });
const person = (name: string) => page.getByRole('checkbox', { name });
const kind = (name: string) => page.getByRole('radio', { name });
const openAt = (at: string) => openApp({ app: ConversationApp, at, seed: ['conversation'] });

async function openEditing() {
  const app = await openAt(`/conversation/internal/${CHATS.atrium}`);
  await button('編輯頻道').click();
  // A checked member shows that the dialog has its people, so the tests do not press a checkbox
  // too early.
  await expect.element(person('林怡君')).toBeChecked();
  // A function, because the requests have to be read when a test calls it, not when the dialog
  // opens.
  const saves = async () => (await app.site.askedFor(endpoints.update)).map(({ body }) => body);
  return { ...app, saves };
}

test('selecting a second person makes the chat a group, which opens under 內部 even if the first attempt fails', async () => {
  const { site, path } = await openAt('/conversation/external');
  await button('內部對話').click();
  await expect.element(button('建立對話')).toBeDisabled();
  await person('陳柏翰').click();
  await person('吳思穎').click();
  await expect.element(kind('群組')).toBeChecked();
  await page.getByLabelText('頻道名稱').fill('尾牙');
  await page.getByPlaceholder('搜尋員工姓名或 Email...').fill('黃');
  await expect.element(creating.getByRole('checkbox')).toHaveLength(3);
  await expectAccessible();

  await site.disturb({ path: '/api/message/conversations', answer: { status: 500 }, times: 1 });
  await button('建立對話').click();
  // What the person types before the site responds is kept, and is later in the send box of the conversation.
  await userEvent.keyboard('大家好，');
  await expect.element(page.getByText('無法建立對話，請稍後再試')).toBeVisible();
  // The failed chat must not leave a spinner turning in the main area.
  expect(document.querySelector('main .animate-spin')).toBeNull();
  await expectAccessible();

  // The retry meets another kind of failure: the site carries out the request, but its response is
  // lost. The app must still open the chat without creating a second group.
  await site.disturb({ method: 'POST', path: endpoints.create.path, loseResponse: true, times: 1 });
  await button('再試一次').click();
  await expect.element(title).toHaveTextContent('尾牙');
  await expect.element(chatScreen.box).toHaveValue('大家好，');
  await expect.element(chatScreen.box).toHaveFocus();
  // The chat is shown before the site has created it.
  const created = () => site.tables.chat_conversations.where({ title: '尾牙' });
  await expect.poll(created).toHaveLength(1);
  const [made] = await created();
  await expect.poll(path).toBe(`/conversation/internal/${made!.id}`);
  // Counted again after the address has settled, because a repeated request could have added a
  // second row in the meantime.
  expect(await created()).toHaveLength(1);
  // The three are the two selected people and the person who creates the chat.
  expect(await site.tables.chat_conversation_participants.where({ conversation_id: made!.id })).toHaveLength(
    3,
  );
});

test('a one-on-one that existed before opens even if the site loses all responses', async () => {
  const { site, path } = await openAt('/conversation/internal');
  await button('新增內部對話').click();
  await person('陳柏翰').click();
  // Without `times` the responses to retries are lost too, so the address cannot come from an
  // answer to this request.
  await site.disturb({ method: 'POST', path: endpoints.create.path, loseResponse: true });
  await button('建立對話').click();
  await expect.poll(path).toBe(`/conversation/internal/${CHATS.withChen}`);
});

/** The dialog of a new group of three, in a program that has another app too. */
async function openNewGroup() {
  const app = await openApp({
    app: ConversationApp,
    at: '/conversation/internal',
    seed: ['conversation'],
    apps: { document: () => <h1>文檔</h1> },
  });
  await button('新增內部對話').click();
  await person('陳柏翰').click();
  await person('吳思穎').click();
  // Stops before the dialog is confirmed, so that a test can first decide how the site answers.
  // Unless a test fills in a name, the title is made of the names of the people.
  return app;
}

test.each(['another chat', 'another app'])(
  'a chat that could not be created is offered again in %s, with what was written in it',
  async (elsewhere) => {
    const { site, router } = await openNewGroup();
    await site.disturb({ path: endpoints.create.path, answer: { status: 500 }, times: 1 });
    await button('建立對話').click();
    // The words go to the send box of the new chat, which is on the screen although the site
    // refuses to create it.
    await userEvent.keyboard('大家好');
    await expect.element(button('再試一次')).toBeVisible();
    if (elsewhere === 'another chat') await row('吳思穎').first().click();
    else await router.navigate('/document');
    await expect.element(page.getByRole('heading', { name: /吳思穎|文檔/ }).first()).toBeVisible();
    await expect.element(page.getByText(/^「.*陳柏翰.*」無法建立對話/)).toBeVisible();
    // Holding the retry keeps its progress on the screen long enough to be checked.
    const held = await site.hold(endpoints.create);
    await button('再試一次').click();
    await held.arrived();
    // The expected words depend on the place: in another app the notice names the chat, while
    // inside of the conversation app a shorter text is enough.
    await expect
      .element(page.getByText(elsewhere === 'another app' ? /^正在建立對話「/ : '建立中…'))
      .toBeVisible();
    await held.release();
    await expect.element(title).toHaveTextContent('陳柏翰');
    await expect.element(page.getByText(/^正在建立對話/)).not.toBeInTheDocument();
    await expect.element(chatScreen.box).toHaveValue('大家好');
    // The two requests are the one that failed and its retry.
    await expect.poll(() => site.askedFor(endpoints.create)).toHaveLength(2);
  },
);

test.each([
  ['編輯頻道', editing],
  ['新增內部對話', creating],
])(
  'trying again from the notice asks before it takes a dialog with typed words off the screen (%s)',
  async (opens, dialog) => {
    // `asked` collects the questions put to the person. A test takes one off with `pop` and
    // answers it.
    const { site, router, asked } = await openNewGroup();
    await site.disturb({ path: endpoints.create.path, answer: { status: 500 }, times: 1 });
    await button('建立對話').click();
    await expect.element(button('再試一次')).toBeVisible();
    // The way through the other app takes the failed chat off the screen, so that its retry is
    // offered in a notice while a dialog is open.
    await router.navigate('/document');
    await expect.element(page.getByRole('heading', { name: '文檔' })).toBeVisible();
    await router.navigate(`/conversation/internal/${CHATS.atrium}`);
    await button(opens).click();
    // A new dialog has to be switched to a group before its name can be filled in. The dialog for
    // editing has the name field at once.
    if (dialog === creating) await kind('群組').click();
    const name = dialog.getByLabelText('頻道名稱');
    await name.fill('中庭改造二期');

    // The first round refuses to leave and the second agrees. After the refusal the notice must be
    // back and the name kept, because the second round presses the same button and expects the
    // same text.
    for (const isLeaving of [false, true]) {
      await button('再試一次').click();
      // `pop` empties the list in each round, so exactly one question per press is allowed.
      await expect.poll(() => asked.map(({ question }) => question)).toEqual([UNSAVED_BOX_QUESTION]);
      await expect.element(name).toHaveValue('中庭改造二期');
      await expect.element(button('再試一次')).not.toBeInTheDocument();
      // The notice comes back under the pointer, where a press would have no effect for a moment. So the pointer moves.
      await name.hover();
      asked.pop()!.answer(isLeaving);
    }
    await expect.element(title).toHaveTextContent('陳柏翰');
    await expect.element(dialog).not.toBeInTheDocument();
  },
);

test('closing the notice of a chat that could not be created gives up what was written in it', async () => {
  const { site, router } = await openNewGroup();
  await site.disturb({ path: endpoints.create.path, answer: { status: 500 }, times: 1 });
  await button('建立對話').click();
  // Enter cannot send the message, because the site has no conversation for it. The words must
  // stay in the box.
  await userEvent.keyboard('早安{Enter}');
  await expect.element(button('再試一次')).toBeVisible();
  await expect.element(chatScreen.box).toHaveValue('早安');
  await router.navigate('/document');
  const notice = page.getByRole('listitem').filter({ hasText: '就會放棄它們' });
  await expect.element(notice).toBeVisible();
  // The words still count as unsaved work in the other app, until the notice is closed.
  expect(pageUnsavedWork.isLostBy('close')).toBe(true);
  await notice.getByRole('button', { name: '關閉' }).click();
  await expect.poll(() => pageUnsavedWork.isLostBy('close')).toBe(false);
});

test.each(['stays', 'leaves the app'])(
  'the first message of a new group can be typed, with mentions, before the site has created the group: the person %s',
  async (what) => {
    const { site, router } = await openNewGroup();
    await page.getByLabelText('頻道名稱').fill('春酒');
    const held = await site.hold(endpoints.create);
    await button('建立對話').click();
    await userEvent.keyboard('@陳柏翰 早安{Enter}');
    await held.arrived();
    // Enter was pressed before the group existed, so the message must wait in the box instead of
    // being sent or dropped.
    await expect.element(button('送出')).toBeDisabled();
    await expect.element(chatScreen.box).toHaveValue('@陳柏翰 早安');
    if (what !== 'stays') {
      await router.navigate('/document');
      await expect.element(page.getByRole('heading', { name: '文檔' })).toBeVisible();
    }
    await held.release();
    // The app was left while the request was held, so the chat is opened by its row and must bring
    // the words back.
    if (what !== 'stays') {
      await router.navigate('/conversation/internal');
      await row('春酒').click();
    }
    await expect.element(button('送出')).toBeEnabled();
    // The mark is added to the words kept in the box, so the stored message must consist of both.
    await userEvent.keyboard('！{Enter}');
    const sent = () => site.tables.chat_messages.where({ content: '@陳柏翰 早安！' });
    // The member's id in the metadata shows that the name typed before the group existed became a
    // mention and not plain text.
    await expect.poll(sent).toMatchObject([{ metadata: expect.stringContaining('"chen"') }]);
  },
);

test('a chat with one person that is created twice before it was opened has what was written both times', async () => {
  const { site } = await openAt(`/conversation/internal/${CHATS.withWu}`);
  // The list under the conversation's id grows by one with each creation that ends before the chat
  // is opened. A missing list counts as 0.
  const created = () => firstBoxes.getState()[CHATS.withChen]?.length ?? 0;
  for (const words of ['早安', '午安']) {
    const before = created();
    await button('新增內部對話').click();
    await person('陳柏翰').click();
    const held = await site.hold(endpoints.create);
    await button('建立對話').click();
    await held.arrived();
    await userEvent.keyboard(words);
    // Leaving before the release keeps the new chat from being opened, so its words have to wait.
    await row('吳思穎').click();
    await held.release();
    // The second round may start only after the first words are stored, because their order is
    // checked at the end.
    await expect.poll(created).toBe(before + 1);
  }
  await row('陳柏翰').click();
  // The words of both rounds are joined with a line break, the older ones first.
  await expect.element(chatScreen.box).toHaveValue('早安\n午安');
});

test('a chat with one person has no name, and opens the existing conversation', async () => {
  const { site, path } = await openAt('/conversation/internal');
  await button('新增內部對話').click();
  await kind('群組').click();
  // No field is clicked here: choosing the group must have put the focus in the name field.
  await userEvent.keyboard('用不到');
  await expect.element(page.getByLabelText('頻道名稱')).toHaveValue('用不到');
  await person('吳思穎').click();
  await kind('一對一').click();
  await button('建立對話').click();

  await expect.poll(path).toBe(`/conversation/internal/${CHATS.withWu}`);
  // The whole body is compared, so a title left over from the time as a group would make this
  // fail.
  expect((await site.askedFor(endpoints.create))[0]!.body).toEqual({
    type: 'internal',
    participant_ids: ['wu'],
    is_group: false,
  });
});

test('an invisible character in the address of a person is shown where people are picked', async () => {
  const { site } = await openAt('/conversation/internal');
  // A zero-width space takes up no room. Without the code in brackets this address would look the
  // same as the plain one.
  await site.tables.people.patch('wu', { email: 'wu@harbour\u200B.example' });
  await button('新增內部對話').click();
  await expect.element(creating).toHaveTextContent('wu@harbour[U+200B].example');
});

test('the admin can rename the group, change its members and workflows, and make somebody else the admin', async () => {
  const { saves, site } = await openEditing();
  await expect.element(person('林怡君')).toBeDisabled();
  // The spaces around the name are there on purpose: the request below must contain it without
  // them.
  await page.getByLabelText('頻道名稱').fill(' 中庭二期 ');
  // This press removes a member and the next one adds a person, so `chang` is absent from the
  // request and `wu` follows the three who stay.
  await person('張家豪').click();
  await person('吳思穎').click();

  await button('頻道管理員：林怡君').click();
  await page.getByRole('dialog', { name: '頻道管理員' }).getByRole('button', { name: '陳柏翰' }).click();
  // The lock moves with the role: the new admin cannot be deselected, while the former one now
  // can.
  await expect.element(person('陳柏翰')).toBeDisabled();
  await expect.element(person('林怡君')).toBeEnabled();

  await page.getByTestId('channel-workflow-remove-weekly-report').click();
  await expect.element(editing).toHaveTextContent('還沒有加入工作流。');
  const workflowSearch = page.getByPlaceholder('加入工作流：搜尋名稱');
  await workflowSearch.fill('沒有的');
  await expect.element(editing).toHaveTextContent('沒有找到其他工作流。');
  // While the new search is held, the text that nothing was found must already be gone, because it
  // belongs to the search before.
  const held = await site.hold(endpoints.workflowCandidates);
  await workflowSearch.fill('庫存');
  await expect.element(editing).not.toHaveTextContent('沒有找到其他工作流。');
  await held.release();
  await expect.element(page.getByTestId('channel-workflow-add-weekly-report')).not.toBeInTheDocument();
  await page.getByTestId('channel-workflow-add-stock-alert').click();
  // Puts the focus back in the name field, where Enter saves the dialog without its button.
  await page.getByLabelText('頻道名稱').click();
  await userEvent.keyboard('{Enter}');

  await expect.element(editing).not.toBeInTheDocument();
  await expect.element(row('中庭二期')).toBeVisible();
  expect(await saves()).toEqual([
    {
      title: '中庭二期',
      participant_ids: ['lin', 'chen', 'huang', 'wu'],
      admin_ids: ['chen'],
      workflow_ids: ['stock-alert'],
    },
  ]);
});

test('a save keeps what another admin has changed, even if it has not synced yet', async () => {
  const { site, saves } = await openEditing();
  // From here on, changes at the site do not reach the app by sync, so the dialog goes on with the
  // old title and members.
  await site.sync.hold();
  const inGroup = { conversation_id: CHATS.atrium };
  const [huang] = await site.tables.chat_conversation_participants.where({
    ...inGroup,
    participant_id: 'huang',
  });
  await site.tables.chat_conversation_participants.remove(huang!.id);
  await site.tables.chat_conversations.patch(CHATS.atrium, { title: '中庭三期' });
  // This is the person's one change. The save must combine it with the present state of the site:
  // `huang` stays removed, the newer title stays, and `wu` is added.
  await person('吳思穎').click();
  await button('儲存').click();
  await expect.element(editing).not.toBeInTheDocument();
  expect(await saves()).toMatchObject([
    { title: '中庭三期', participant_ids: ['lin', 'chen', 'chang', 'wu'] },
  ]);
});

test('a save removes nobody if the site answers without the members, and the group keeps them on the screen', async () => {
  const { site, saves } = await openEditing();
  const body = { data: { id: CHATS.atrium, type: 'internal', creator_id: 'lin' } };
  const path = endpoints.read.path;
  // Neither the read nor the answer to the save names any participants. That must not be taken for
  // a group without members.
  for (const method of ['GET', 'PUT']) await site.disturb({ method, path, answer: { body }, times: 1 });
  await page.getByLabelText('頻道名稱').fill('中庭二期');
  await button('儲存').click();
  await expect.element(editing).not.toBeInTheDocument();
  const participant_ids = ['lin', 'chen', 'huang', 'chang'];
  expect(await saves()).toMatchObject([{ title: '中庭二期', participant_ids, admin_ids: ['lin'] }]);
  // The dialog is opened again to see that the answer without members has not emptied the group in
  // the app.
  await button('編輯頻道').click();
  await expect.element(person('陳柏翰')).toBeChecked();
});

test('the admin of a group is named although the employees were not read', async () => {
  const { site, expectError } = await openAt(`/conversation/internal/${CHATS.atrium}`);
  await site.disturb({ path: endpoints.employees.path, answer: { status: 500 } });
  await button('編輯頻道').click();
  await expect.element(editing).toHaveTextContent('讀不到員工，請再試一次。');
  // With no employees read, the name can come only from the people of the group.
  await expect.element(button('頻道管理員：林怡君')).toBeVisible();
  await expectError('A search failed:');
});

test('a failed save keeps the dialog and the typed text, or is shown in a toast if the dialog was closed', async () => {
  const { site, saves } = await openEditing();
  await site.disturb({
    method: 'PUT',
    path: `/api/message/conversations/${CHATS.atrium}`,
    answer: { status: 403 },
    times: 1,
  });
  await page.getByLabelText('頻道名稱').fill('中庭二期');
  await button('儲存').click();
  await expect.element(editing.getByRole('alert')).toHaveTextContent('無法儲存頻道');
  await expect.element(page.getByLabelText('頻道名稱')).toHaveValue('中庭二期');

  // The second save is held, so that the dialog can be closed while it is under way.
  const held = await site.hold(endpoints.update);
  await button('儲存').click();
  await held.arrived();
  await expect.element(button('儲存')).toBeDisabled();
  // An `inert` ancestor keeps the fields from being changed while their values are being saved.
  expect((await page.getByLabelText('頻道名稱').findElement()).closest('[inert]')).not.toBeNull();
  await button('取消').click();
  // Deleting the conversation at the site makes the held save fail after its release. The dialog
  // is gone by then, so a toast has to tell the person.
  await site.tables.chat_conversations.patch(CHATS.atrium, { deleted_at: new Date().toISOString() });
  await held.release();
  await expect.element(page.getByText('無法儲存頻道，請稍後再試')).toBeVisible();
  // The workflows were not touched, so the request leaves them out instead of sending a list of
  // them.
  expect((await saves()).at(-1)).not.toHaveProperty('workflow_ids');
});

test('before people are lost who were selected for a group, the person is asked', async () => {
  const { asked } = await openEditing();
  await person('張家豪').click();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => asked.map(({ question }) => question)).toEqual([UNSAVED_BOX_QUESTION]);
  // False keeps the dialog open. Selecting the same person again restores the first selection, so
  // the next Escape closes it without a question.
  asked.pop()!.answer(false);
  await person('張家豪').click();
  await userEvent.keyboard('{Escape}');
  await expect.element(editing).not.toBeInTheDocument();

  await button('新增內部對話').click();
  await person('陳柏翰').click();
  await person('吳思穎').click();
  // Nothing was typed in this dialog; the selected people alone are enough for the question.
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => asked.map(({ question }) => question)).toEqual([UNSAVED_BOX_QUESTION]);
  asked.pop()!.answer(true);
  await expect.element(creating).not.toBeInTheDocument();
});

test('the dialog closes when another conversation opens behind it', async () => {
  const { router, saves } = await openEditing();
  await router.navigate(`/conversation/internal/${CHATS.harbour}`);
  await expect.element(title).toHaveTextContent('港邊書店');
  await expect.element(editing).not.toBeInTheDocument();
  // Closing in this way must not save the group.
  expect(await saves()).toEqual([]);
});
