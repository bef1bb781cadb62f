import { earlyIds } from '@velmora/core/http/early-ids';
import { AssetUploadRefusal } from '@velmora/core/http/request-failures';
import type { SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { messageWith } from '@velmora/test-kit/chat-records';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { handHttp } from '@velmora/test-kit/hand-http';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { createThreadStore } from '../thread/thread-store';
import { createConversationChatStore } from './conversation-chat-store';

const PLACES = ['a conversation', 'a thread'] as const;

const nextTurn = () => new Promise((resolve) => setTimeout(resolve));

function openChat(place: (typeof PLACES)[number] = 'a conversation') {
  const { http, requests } = handHttp();
  const line = createHandConnectivity();
  const revoked: string[] = [];
  const environment = {
    http: { ...http, line },
    currentUser: { id: 'lin', name: '林怡君', avatarUrl: null },
    connectivity: line,
    newMessageId: () => crypto.randomUUID(),
    filePreviews: { revoke: (url: string) => void revoked.push(url) },
    visibility: { isVisible: () => true },
    showMessageAlert() {},
  };
  const chat = createConversationChatStore(environment);
  const thread = createThreadStore(environment, chat);
  thread.getState().showThread(messageWith({ id: 'first', conversation_id: 'c1' }));

  const say = (content: string, clientId?: string): Promise<SendOutcome> =>
    place === 'a thread'
      ? thread.getState().sendReply({ content, clientId })
      : chat.getState().sendMessage({ conversationId: 'c1', content, clientId });
  const asked = () => requests.calls.map(({ args }) => args[1]?.formData?.get('content') as string).join('');
  return {
    line,
    requests,
    revoked,
    chat,
    say,
    asked,
    held: () =>
      chat
        .getState()
        .overlay.filter(({ isHeld }) => isHeld)
        .map(({ content }) => content)
        .join(''),
    async answer() {
      await nextTurn();
      await requests.at(-1).answer({ data: messageWith() });
    },
    async lose(sent: Promise<SendOutcome>) {
      await nextTurn();
      await requests.at(-1).fail();
      const outcome = await sent;
      await nextTurn();
      if (outcome.ok || !outcome.clientId) throw new Error('Nobody can know whether it was sent.');
      return { clientId: outcome.clientId, settle: outcome.onTurnedUp!(() => {}) };
    },
  };
}

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));

describe.each(PLACES)('what waits in %s behind a message that may be lost', (place) => {
  test.each([
    ['that has turned up, or was taken back', '甲乙丙'],
    ['that is sent again', '甲甲乙丙'],
    ['after which something new is written', '甲乙丙丁'],
  ])('goes out by itself behind one %s', async (what, expected) => {
    const { say, asked, held, answer, lose } = openChat(place);
    const sent = say('甲');
    void say('乙');
    void say('丙');
    const { clientId, settle } = await lose(sent);
    expect([asked(), held()]).toEqual(['甲', '乙丙']);

    if (what.includes('again')) void say('甲', clientId);
    else if (what.includes('new')) void say('丁');
    else settle();
    expect(held()).toBe('');
    for (let count = 1; count < expected.length; count++) await answer();
    expect(asked()).toBe(expected);
  });
});

test('if two messages may be lost, sending one of them again does not let the others overtake the second', async () => {
  const { say, asked, answer, lose } = openChat();
  const first = await lose(say('甲'));
  const second = say('乙');
  void say('丙');
  const { settle } = await lose(second);
  void say('甲', first.clientId);
  await answer();
  expect(asked()).toBe('甲乙甲');
  settle();
  await answer();
  expect(asked()).toBe('甲乙甲丙');
});

test('what is written while the device is offline goes out in its order when it is online again', async () => {
  const { line, say, asked, held, answer } = openChat();
  line.set(false);
  const sent = [say('甲'), say('乙')];
  await vi.waitFor(() => expect(held()).toBe('甲乙'));
  line.set(true);
  await vi.waitFor(() => expect(asked()).toBe('甲'));
  await answer();
  await answer();
  expect(await Promise.all(sent)).toMatchObject([{ ok: true }, { ok: true }]);
  expect([asked(), held()]).toEqual(['甲乙', '']);
});

test('while the sync has no connection, a message is only sent once the site responds, so that it cannot get lost', async () => {
  const { chat, requests, say, asked } = openChat();
  const database = { currentStatus: { connected: false }, getAll: async () => [] };
  chat.getState().start({ powerSync: () => database } as unknown as LocalChatReader);
  void say('甲');
  await nextTurn();
  expect(asked()).toBe('');
  await requests.at(-1).answer({});
  expect(asked()).toBe('甲');
});

test('a message whose upload failed waits if the site cannot be reached, and is given up if it can', async () => {
  const { chat, requests, asked, held } = openChat();
  const id = earlyIds.take();
  const upload = vi.fn(() => Promise.reject<string>(new AssetUploadRefusal('上傳失敗')));
  const asset = { id, name: 'a.png', url: '', isImage: true, mimeType: 'image/png', size: 1 };
  const sent = chat.getState().sendMessage({ conversationId: 'c1', content: '甲', assets: [asset] });
  earlyIds.create(id, upload).catch(() => {});
  void chat.getState().sendMessage({ conversationId: 'c1', content: '乙' });

  await nextTurn();
  await requests.at(-1).fail();
  await vi.waitFor(() => expect(upload).toHaveBeenCalledTimes(2));
  expect([asked(), held()]).toEqual(['', '甲乙']);

  await nextTurn();
  await requests.at(-1).answer({});
  expect(await sent).toMatchObject({ ok: false, reason: '上傳失敗' });
  await nextTurn();
  expect(asked()).toBe('乙');
});

test('the picture of a message that was not sent can still be shown', async () => {
  const { chat, lose, revoked } = openChat();
  const picture = { id: 'a', isImage: true, name: '圖.png', size: 1, mimeType: 'image/png', url: 'blob:1' };
  await lose(chat.getState().sendMessage({ conversationId: 'c1', content: '看', assets: [picture] }));
  expect([chat.getState().overlay, revoked]).toEqual([[], []]);
});
