/*
 * Drives the chat channels over HTTP as a client and as the platforms would, then looks into the
 * site's tables for the result. The first test takes one LINE channel through its life: created,
 * written to, renamed, made private and switched off. The second uses the seeded page channels to
 * check how a signed message finds its channel and how the webhook address is verified.
 */
import { createHmac } from 'node:crypto';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type PracticeSite, startPracticeSite } from '../../practice-site';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

let site: PracticeSite;
// Each test gets a site of its own, since both change channels and chats.
beforeEach(async () => {
  site = await startPracticeSite({ seeds: ['chatChannels'] });
});
afterEach(() => site.close());

const CHANNELS = '/chat-channel/api/chat-channels';

/**
 * Sends a request signed in as lin, who owns the channels here. The body comes back as text
 * because the tests search it for secrets and one reply is not JSON.
 */
async function ask(method: string, path: string, body?: object, headers: object = {}) {
  const response = await fetch(site.address + path, {
    method,
    headers: {
      authorization: `Bearer ${site.tokens.signIn('lin').access_token}`,
      'content-type': 'application/json',
      ...headers,
    },
    body: body && JSON.stringify(body),
  });
  return { status: response.status, text: await response.text() };
}

/**
 * The message id defaults to the text, so sending the same text twice repeats one message. The
 * signature is made over the same JSON that ask sends; a body serialised differently would not
 * match it.
 */
const fromLine = (text: string, secret: string, id = text) => {
  const body = {
    events: [{ type: 'message', source: { userId: 'U77' }, message: { type: 'text', id, text } }],
  };
  const signature = createHmac('sha256', secret).update(JSON.stringify(body)).digest('base64');
  return ask('POST', '/chat-channel/webhook/line', body, { 'x-line-signature': signature });
};
const chatsOf = (channel: string) => site.tables.chat_conversations.where({ external_channel_id: channel });
const readersOf = (chat: string) =>
  site.tables.chat_conversation_participants
    .where({ conversation_id: chat })
    .map(({ participant_id }) => participant_id);

test("a channel's customer writes to the webhook, and the project reads it until the channel moves", async () => {
  await ask('POST', CHANNELS, {
    type: 'line',
    project_id: SEEDED_PROJECTS.harbour,
    name: '門市',
    is_active: true,
    channel_token: 'hidden-token',
    channel_secret: 'hidden-secret',
  });
  const { id } = site.tables.chatChannels.find({ name: '門市' })!;
  const address = `${CHANNELS}/${id}`;

  expect(await fromLine('還有營業嗎？', 'wrong')).toMatchObject({ status: 401 });
  expect(await fromLine('還有營業嗎？', 'hidden-secret')).toMatchObject({ status: 200 });
  // The platform repeats a message to which it got no response.
  await fromLine('還有營業嗎？', 'hidden-secret');
  await fromLine('明天呢？', 'hidden-secret');
  const [chat, ...others] = chatsOf(id);
  expect(others).toEqual([]);
  expect(chat).toMatchObject({ external_platform: 'line', last_message_preview: '明天呢？' });
  // Three posts were accepted, but the repeated one is stored once.
  expect(site.tables.chat_messages.where({ conversation_id: chat!.id })).toHaveLength(2);
  expect(readersOf(chat!.id)).toEqual(expect.arrayContaining(['lin', 'wu']));

  // Both secrets begin with hidden, so one search finds either of them in a reply.
  for (const path of [address, '/settings/api/chat-channels', '/chat-channel/api/places'])
    expect((await ask('GET', path)).text).not.toContain('hidden');
  expect((await ask('GET', address)).text).toContain('"has_channel_secret":true');

  // Sends a new token but no secret, which must survive the change.
  await ask('PATCH', address, { name: '門市二店', is_active: true, channel_token: 'hidden-new' });
  expect(site.tables.chatChannels.get(id)!.secrets).toEqual({
    channel_token: 'hidden-new',
    channel_secret: 'hidden-secret',
  });
  expect(chatsOf(id)[0]!.metadata).toContain('門市二店');

  // Making the channel private takes its chats out of the project and leaves the owner as their
  // only reader.
  expect(await ask('PUT', `${address}/permissions`, { place: 'private' })).toMatchObject({ status: 204 });
  expect(chatsOf(id)[0]!.project_id).toBeNull();
  expect(readersOf(chat!.id)).toEqual(['lin']);
  // A channel that is switched off no longer vouches for a signature, even a correct one.
  await ask('PATCH', address, { name: '門市二店', is_active: false });
  expect(await fromLine('在嗎？', 'hidden-secret')).toMatchObject({ status: 401 });
});

test('a message of a fan page reaches the channel that has its id and signed it', async () => {
  // An event marked instagram is matched by the Instagram account id, not the page id.
  const body = (entry: string) => ({
    object: 'instagram',
    entry: [{ id: entry, messaging: [{ sender: { id: '9' }, message: { mid: 'm1', text: '接陽台嗎？' } }] }],
  });
  const send = (entry: string) => {
    const signed = createHmac('sha256', 'practice-studio-secret').update(JSON.stringify(body(entry)));
    return ask('POST', '/chat-channel/webhook/facebook', body(entry), {
      'x-hub-signature-256': `sha256=${signed.digest('hex')}`,
    });
  };
  // 1001 is the page of another channel, whose secret did not sign this body. The entry is
  // skipped, and that channel keeps its one seeded chat.
  await send('1001');
  expect(chatsOf('facebook-channel')).toHaveLength(1);
  await send('2002');
  expect(chatsOf('instagram-channel').map(({ last_message_preview }) => last_message_preview)).toContain(
    '接陽台嗎？',
  );
  const check = (token: string) =>
    ask('GET', `/chat-channel/webhook/facebook?hub.verify_token=${token}&hub.challenge=42`);
  expect(await check('studio')).toEqual({ status: 200, text: '42' });
  // An empty token is refused whatever the channels hold.
  expect(await check('')).toMatchObject({ status: 403 });
});
