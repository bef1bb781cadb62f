import type { Message, MessageAttachment } from './message';
import type { Metadata } from './metadata';

/** An uploaded asset that is attached to a message in the send box. */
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

export function assetIdsOf(assets: readonly { id: string }[] = []): string[] {
  return assets.map((asset) => asset.id);
}

/** Whether the content of a message is the address of its attachment, as in old `image` and `file` messages. */
export function contentIsAttachmentAddress(
  message: Pick<Message, 'type' | 'content' | 'pics' | 'files'>,
): boolean {
  if (message.type !== 'image' && message.type !== 'file') return false;
  if (message.pics.length > 0 || message.files.length > 0) return false;
  return /^(?:https?:\/\/|\/)\S+$/i.test(message.content.trim());
}
