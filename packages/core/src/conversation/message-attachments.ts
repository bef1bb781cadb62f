import type { Message, MessageAttachment } from './message';
import type { Metadata } from './metadata';

/** An asset that is attached to a message in the send box. */
export interface SentAsset {
  id: string;
  name: string;
  url: string;
  isImage: boolean;
  mimeType: string;
  size: number;
}

export function attachmentsOf(
  metadata: Metadata | null | undefined,
  key: 'pics' | 'files',
): MessageAttachment[] {
  const list = metadata?.[key];
  return Array.isArray(list) ? (list as MessageAttachment[]) : [];
}

/** The attachment of a message that has not synced yet. `id` must be negative, so that it never equals a saved one. */
export function sentAssetAttachment(asset: SentAsset, id: number): MessageAttachment {
  return {
    id,
    name: asset.name,
    url: asset.url,
    ...(asset.isImage && { thumb_url: asset.url }),
    mime_type: asset.mimeType,
    size: asset.size,
    asset_id: asset.id,
  };
}

/** The attachments of a saved message, for another message. Very old ones are no assets, and are left out. */
export const attachedAssetsOf = ({ pics, files }: Pick<Message, 'pics' | 'files'>): SentAsset[] =>
  [...pics, ...files].flatMap((attached) =>
    attached.asset_id
      ? {
          id: attached.asset_id,
          name: attached.name,
          url: attached.url,
          isImage: pics.includes(attached),
          mimeType: attached.mime_type,
          size: attached.size,
        }
      : [],
  );

export const assetIdsOf = (assets: readonly { id: string }[] = []): string[] => assets.map(({ id }) => id);

/** Whether the content of a message is the address of its attachment, as in old `image` and `file` messages. */
export function contentIsAttachmentAddress(
  message: Pick<Message, 'type' | 'content' | 'pics' | 'files'>,
): boolean {
  if (message.type !== 'image' && message.type !== 'file') return false;
  if (message.pics.length > 0 || message.files.length > 0) return false;
  return /^(?:https?:\/\/|\/)\S+$/i.test(message.content.trim());
}
