/*
 * Follows a chat message to the text, icon, click and closing time of its notification.
 * `openAlerts` builds the sender on timers that a test moves by hand and on one log, which the
 * window, the picture address and the click handler share. The tests then compare the
 * notifications in `shown` and the entries of that log.
 */
import { messageWith } from '@velmora/test-kit/chat-records';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { watchNotifications } from '@velmora/test-kit/watch-notifications';
import { expect, test } from 'vitest';
import type { Message } from '../../conversation/message';
import { atPress } from '../press/at-press';
import { createInitialsAvatar } from './alert-picture';
import { createMessageNotifications, type MessageNotificationParts } from './message-notification';

const FILE = { id: 1, name: 'a', url: '/a', mime_type: 'image/png', size: 1 };
const sender = { id: 'chen', type: 'member', name: '陳柏翰' };

/**
 * The remaining `parts` are spread last, so a test can replace a default such as `pictureAddress`.
 */
function openAlerts({
  permissionGranted = true,
  alertsHere = true,
  ...parts
}: { permissionGranted?: boolean; alertsHere?: boolean } & Partial<MessageNotificationParts> = {}) {
  const shown = watchNotifications();
  const timers = createHandTimers();
  const log: string[] = [];
  const alerts = createMessageNotifications({
    environment: {
      hasNotificationApi: () => true,
      bringToFront: () => log.push('front'),
      alertsHere: () => alertsHere,
    },
    permission: { getState: () => ({ permissionGranted }) },
    agents: () => [{ id: 'writer', name: '文案助手' }],
    pictureAddress: async (url) => ({ url, release: () => log.push('released') }),
    timers,
    ...parts,
  });
  const send = (fields: Partial<Message>) =>
    alerts.send(messageWith({ sender, ...fields }), () => log.push('open'));
  return { shown, timers, log, send };
}

// The first text has 50 characters once its spaces are trimmed and stays whole. The second has 51
// UTF-16 units, because the flower takes two, so it is cut. The flower must then go completely, as
// half of it would be a broken character.
test.each<[Partial<Message>, object]>([
  [{ content: ` ${'字'.repeat(50)} ` }, { title: '陳柏翰', body: '字'.repeat(50), tag: 'conversation-c1' }],
  [{ content: `${'字'.repeat(49)}🌸` }, { body: `${'字'.repeat(49)}...` }],
  [
    { content: '好', parent_id: 'm0' },
    { title: '陳柏翰 回覆了訊息', tag: 'thread-m0' },
  ],
  [{ pics: [FILE, FILE], files: [FILE] }, { body: '傳送了 2 張圖片和 1 個附件' }],
  [{ sender: undefined }, { title: '未知用戶', body: '傳送了一則訊息' }],
  [{ sender_type: 'ai', sender: { id: 'writer', type: 'ai', name: '' } }, { title: '文案助手' }],
  [{ sender_type: 'ai', sender: undefined }, { title: 'AI 助理' }],
])('the text of the notification for %j', async (fields, alert) => {
  const { shown, send } = openAlerts();
  await send(fields);
  expect(shown).toMatchObject([alert]);
});

test("shows the centre of the sender's picture in a circle, or initials if it cannot be loaded", async () => {
  const { shown, log, send } = openAlerts();
  const avatarUrl = URL.createObjectURL(await pictureFile('face.png'));
  await send({ sender: { ...sender, avatarUrl } });
  // The address can be revoked here because `send` resolves only after the picture was drawn into
  // the icon.
  URL.revokeObjectURL(avatarUrl);
  await send({ sender: { ...sender, avatarUrl: 'data:image/png;base64,AAAA' } });

  const icon = await createImageBitmap(await (await fetch(shown[0]!.icon!)).blob());
  const pen = new OffscreenCanvas(icon.width, icon.height).getContext('2d')!;
  pen.drawImage(icon, 0, 0);
  const alphaAt = (x: number, y: number) => pen.getImageData(x, y, 1, 1).data[3];
  // The circle has its centre at (16, 16) and a radius of 16, so the corner is transparent. The
  // other two points are both 8 pixels from the centre and inside it. Their different alpha comes
  // from the picture and shows which part of it was cut out.
  expect([icon.width, alphaAt(0, 0), alphaAt(8, 16), alphaAt(24, 16)]).toEqual([32, 0, 255, 0]);
  expect(shown[1]!.icon).toBe(createInitialsAvatar('陳柏翰'));
  // The address is released after the failed load too.
  expect(log).toEqual(['released', 'released']);
});

test('a picture that never loads does not delay a notification for ever', async () => {
  const { shown, timers, send } = openAlerts({ pictureAddress: () => new Promise(() => {}) });
  const sent = send({ sender: { ...sender, avatarUrl: '/face.png' } });
  await timers.pass(3000);
  await sent;
  expect(shown).toMatchObject([{ title: '陳柏翰' }]);
});

test('a click opens the message and closes the notification, which otherwise closes after five seconds', async () => {
  const { shown, timers, log, send } = openAlerts();
  await send({});
  await send({});
  // Taken before the click, so that it stands for an earlier action whose result is still due.
  const earlier = atPress();
  shown[0]!.press();
  expect(log).toEqual(['front', 'open']);
  // The click counts as a new action. So the late result of an earlier one does not open by itself in place of the
  // message.
  expect(earlier.isStillWaiting()).toBe(false);
  // Together with the last millisecond below, this makes exactly `NOTIFICATION_CLOSE_MS`, counted
  // from when the alert was shown.
  await timers.pass(4999);
  expect(shown.map(({ closed }) => closed)).toEqual([true, false]);
  await timers.pass(1);
  expect(shown[1]!.closed).toBe(true);
});

test.each([{ permissionGranted: false }, { alertsHere: false }])('shows nothing with %j', async (options) => {
  const { shown, send } = openAlerts(options);
  await send({});
  expect(shown).toEqual([]);
});

test('of many messages at once, each conversation shows the newest, and a picture is loaded once', async () => {
  const loads: string[] = [];
  const { shown, send } = openAlerts({
    async pictureAddress(url) {
      loads.push(url);
      throw new Error('There is no such picture.');
    },
  });
  const arrive = (content: string, conversation_id: string) =>
    send({ content, conversation_id, sender: { ...sender, avatarUrl: '/face.png' } });
  // All three calls start before the picture fails, so they share one load. By then 三 has replaced
  // 一 as the newest of c1, and the call for 一 ends without an alert. A failed picture still leaves
  // the initials.
  await Promise.all([arrive('一', 'c1'), arrive('二', 'c2'), arrive('三', 'c1')]);
  expect(loads).toEqual(['/face.png']);
  expect(shown.map(({ body }) => body)).toEqual(['二', '三']);
});

test('a slow picture does not bring an older message back over a newer one', async () => {
  const { shown, timers, send } = openAlerts({ pictureAddress: () => new Promise(() => {}) });
  const older = send({ content: '舊的', sender: { ...sender, avatarUrl: '/face.png' } });
  // This message has no picture, so it is shown without waiting and removes its tag from the
  // waiting ones. When the older one reaches its time limit, it no longer finds itself under that
  // tag and gives up.
  await send({ content: '新的' });
  await timers.pass(3000);
  await older;
  expect(shown).toMatchObject([{ body: '新的' }]);
});
