import type { Message, MessageAttachment } from './message';
import type { Metadata } from './metadata';

/** An asset that the send box has uploaded, ready to go with a message. */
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

/** What an optimistic message shows for an asset. `id` must be negative, so that it is never the id of a saved one. */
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

/** Older `image` and `file` messages hold their attachment's address in place of words. */
export function contentIsAttachmentAddress(
  message: Pick<Message, 'type' | 'content' | 'pics' | 'files'>,
): boolean {
  if (message.type !== 'image' && message.type !== 'file') return false;
  if (message.pics.length > 0 || message.files.length > 0) return false;
  return /^(?:https?:\/\/|\/)\S+$/i.test(message.content.trim());
}
