/*
 * Receives customers' messages from the platforms and hands them to their chats. A request is
 * first matched to active channels by its signature, then its events are sifted by shape, and each
 * remaining text goes to receiveMessage. LINE requests go to the first channel that signed, while
 * Meta requests may have several signers and are assigned entry by entry.
 */
import { LINE_TYPE } from '@velmora/core/settings/chat-channels/channel-draft';
import { createHmac, timingSafeEqual } from 'node:crypto';
import * as v from 'valibot';
import { refusal } from '../../kit/refusal';
import { openRoute, type SiteRequest } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { isProjectDeleted } from '../../shared/projects';
import { type CustomerMessage, receiveMessage } from './channel-chats';
import { type ChatChannelRow, FACEBOOK_TYPE } from './channel-kind';

export const LINE_WEBHOOK = '/chat-channel/webhook/line';
export const FACEBOOK_WEBHOOK = '/chat-channel/webhook/facebook';

/**
 * The shapes below use id and text as shorthand keys too, so renaming either constant would change
 * what they accept.
 */
const id = v.pipe(v.string(), v.nonEmpty(), v.maxLength(200));
const text = v.pipe(v.string(), v.nonEmpty(), v.maxLength(5000));

const lineEventShape = v.object({
  type: v.literal('message'),
  source: v.object({ userId: id }),
  message: v.object({ type: v.literal('text'), id, text }),
});
const metaEntryShape = v.object({ id, messaging: v.array(v.unknown()) });
const metaEventShape = v.object({ sender: v.object({ id }), message: v.object({ mid: id, text }) });

/**
 * The addresses to which the platforms send what customers write. All channels of a type share one address: a message
 * belongs to the channel whose secret has signed it. Only texts are taken, since the site fetches no picture from
 * another host.
 */
export const webhookRoutes = [
  openRoute('POST', LINE_WEBHOOK, (request, site) => {
    const channel = openChannels(site, LINE_TYPE).find(({ secrets }) =>
      isSigned(request, secrets.channel_secret, 'base64', request.headers['x-line-signature']),
    );
    if (!channel) return UNKNOWN_SIGNATURE;
    for (const { source, message } of readable(lineEventShape, request.body.events))
      receiveMessage(site, channel, {
        platform: 'line',
        customerId: source.userId,
        messageId: message.id,
        text: message.text,
      });
    return {};
  }),

  openRoute('POST', FACEBOOK_WEBHOOK, (request, site) => {
    // A missing header becomes an empty signature, which fails the length check in isSigned.
    const signature = String(request.headers['x-hub-signature-256'] ?? '').replace(/^sha256=/, '');
    // Keeps every signer, since several channels can hold the same app secret. The id of each
    // entry then decides between them.
    const signers = openChannels(site, FACEBOOK_TYPE).filter(({ secrets }) =>
      isSigned(request, secrets.app_secret, 'hex', signature),
    );
    if (signers.length === 0) return UNKNOWN_SIGNATURE;
    const platform: CustomerMessage['platform'] =
      request.body.object === 'instagram' ? 'instagram' : 'facebook';
    for (const entry of readable(metaEntryShape, request.body.entry)) {
      const channel = signers.find(
        (each) => entry.id === (platform === 'facebook' ? each.pageId : each.instagramAccountId),
      );
      // An entry for an account outside the signers is passed over, and the request still
      // succeeds.
      if (!channel) continue;
      for (const { sender, message } of readable(metaEventShape, entry.messaging))
        receiveMessage(site, channel, {
          platform,
          customerId: sender.id,
          messageId: message.mid,
          text: message.text,
        });
    }
    return {};
  }),

  /**
   * Before the platform sends messages to this address, it checks with this request that the address belongs to one of
   * the channels.
   */
  openRoute('GET', FACEBOOK_WEBHOOK, ({ url }, site) => {
    const asked = (key: string) => url.searchParams.get(`hub.${key}`) ?? '';
    const token = asked('verify_token');
    const isKnown = openChannels(site, FACEBOOK_TYPE).some(({ verifyToken }) => verifyToken === token);
    // A channel saved without a verify token stores an empty one, which a request without a token
    // would match. Hence the separate check.
    return token !== '' && isKnown
      ? new Response(asked('challenge'), { headers: { 'content-type': 'text/plain' } })
      : refusal(403, 'Verify token 不對。');
  }),
];

/**
 * The handlers above may use this and the helpers below because they run only after the module has
 * loaded.
 */
const UNKNOWN_SIGNATURE = refusal(401, '沒有啟用中的頻道能確認這個簽章。');

/**
 * A channel that is switched off or belongs to a deleted project takes no part, so its messages
 * get the 401.
 */
const openChannels = ({ tables }: Site, type: string): ChatChannelRow[] =>
  tables.chatChannels
    .where({ type, isActive: true })
    .filter(({ projectId }) => !isProjectDeleted(tables, projectId));

/**
 * Checks the signature against the bytes as they arrived, since JSON written anew could differ
 * from what was signed. The lengths are compared first because timingSafeEqual throws if they
 * differ.
 */
function isSigned(
  { bytes }: SiteRequest<unknown, unknown>,
  secret: string | undefined,
  encoding: 'base64' | 'hex',
  signature: unknown,
): boolean {
  if (!secret || typeof signature !== 'string') return false;
  const right = createHmac('sha256', secret).update(bytes).digest();
  const given = Buffer.from(signature, encoding);
  return given.length === right.length && timingSafeEqual(given, right);
}

/** Returns the events that have this shape. Platforms send many others too, which are left out. */
const readable = <Shape extends v.GenericSchema>(shape: Shape, given: unknown): v.InferOutput<Shape>[] =>
  (Array.isArray(given) ? given : []).flatMap((each) => {
    // Events are parsed one by one, so one of another shape does not cost the rest.
    const parsed = v.safeParse(shape, each);
    return parsed.success ? [parsed.output] : [];
  });
