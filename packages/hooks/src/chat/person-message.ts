/*
 * Builds the message that is shown for what a person sends until its row has synced. The
 * `client_id` becomes its `realId`, which ties it to that row. The message is also remembered as
 * sent, and its local previews are handed to the overlay slice, but adding it to the overlay is
 * left to the caller.
 */
import { optimisticUserMessage } from '@velmora/core/ai-agent/reply/overlay-messages';
import type { Message, MessageMention } from '@velmora/core/conversation/message';
import { type SentAsset, sentAssetAttachment } from '@velmora/core/conversation/message-attachments';
import { optimisticMessageId } from '@velmora/core/conversation/optimistic-message';
import { siteNow } from '@velmora/core/time/site-time';
import type { ChatParts } from './chat-parts';
import type { OverlaySlice } from './overlay-slice';
import { rememberSent } from './sent-messages';

export interface PersonMessageInput {
  conversationId: string;
  content: string;
  mentions?: readonly MessageMention[];
  /** The first message of the thread, if this is a reply in one. */
  parentId?: string;
  assets?: readonly SentAsset[];
  /** Given if the message was sent before. */
  clientId?: string;
}

/** Creates the overlay message for what the person sends, and the `client_id` of its future row. */
export function personMessage(
  parts: Pick<ChatParts, 'currentUser' | 'newMessageId'>,
  state: Pick<OverlaySlice, 'keepPreviews'>,
  {
    conversationId,
    content,
    mentions,
    parentId,
    assets = [],
    clientId = parts.newMessageId(),
  }: PersonMessageInput,
): { message: Message; clientId: string } {
  // The number comes from the position among all assets, so pictures and files never share one: a
  // picture, a file and a picture give -1 and -3 for the pictures, and -2 for the file.
  const attachmentsWhere = (isImage: boolean) =>
    assets.flatMap((asset, index) =>
      asset.isImage === isImage ? sentAssetAttachment(asset, -1 - index) : [],
    );

  const optimistic = optimisticUserMessage({
    id: optimisticMessageId(parts.newMessageId),
    conversationId,
    realId: clientId,
    createdAt: siteNow().toISOString(),
    content,
    sender: parts.currentUser,
    pics: attachmentsWhere(true),
    files: attachmentsWhere(false),
    mentions,
  });
  const message = parentId ? { ...optimistic, parent_id: parentId } : optimistic;
  rememberSent(clientId, message);
  // Stored under the overlay id and not the `clientId`, because `releaseOverlay` looks the
  // previews up by that id. Other addresses are left out, as only `blob:` ones can be revoked.
  state.keepPreviews(
    message.id,
    assets.map((asset) => asset.url).filter((url) => url.startsWith('blob:')),
  );
  return { message, clientId };
}
