/*
 * Shows the attachments of a message in two blocks: pictures as square thumbnails, then files as
 * download links. A click on a thumbnail hands the list and the position to the caller, which
 * decides how to show them, while a file is saved through `DownloadLink`. A block without entries
 * is left out, margins included.
 */
import { formatFileSize } from '@velmora/core/media-file/file-words';
import type { MessageAttachment } from '@velmora/core/conversation/message';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { ConversationIcon } from '../conversation-icon';
import { DownloadLink } from './download-link';

/**
 * Gets the whole list and not just the clicked picture, so that the receiver can step to its
 * neighbours. A click on the second thumbnail passes index 1.
 */
export type OpenPictures = (pics: MessageAttachment[], index: number) => void;

export interface MessageAttachmentsProps {
  pics?: MessageAttachment[];
  files?: readonly MessageAttachment[];
  onOpenPictures: OpenPictures;
}

/**
 * A missing list counts as empty. A thumbnail falls back to the full picture if it has no
 * `thumb_url`, and with neither address the `src` attribute is omitted.
 */
export function MessageAttachments({ pics = [], files = [], onOpenPictures }: MessageAttachmentsProps) {
  return (
    <>
      {pics.length > 0 && (
        <div className="my-1.5 flex flex-wrap gap-2">
          {pics.map((picture, index) => (
            <button
              // A sent picture gets its id when its row syncs. With the id as its key it would load again and flash.
              key={index}
              type="button"
              className="size-20 cursor-zoom-in overflow-hidden rounded-lg border border-line bg-surface transition-colors hover:border-edge sm:size-25"
              onClick={() => onOpenPictures(pics, index)}
            >
              <img
                src={picture.thumb_url || picture.url || undefined}
                alt={picture.name}
                loading="lazy"
                className="size-full object-cover"
              />
            </button>
          ))}
        </div>
      )}
      {files.length > 0 && (
        <div className="my-1.5 flex flex-col gap-2 sm:flex-row sm:flex-wrap">
          {files.map((file) => (
            <FileAttachmentLink key={file.id} file={file} />
          ))}
        </div>
      )}
    </>
  );
}

/**
 * Needs no `id`, so it also takes a file that has only a name, an address and a size. The download
 * gets the name unchanged, and only the displayed text and the tooltip go through `toVisibleText`.
 */
export function FileAttachmentLink({ file }: { file: Pick<MessageAttachment, 'name' | 'url' | 'size'> }) {
  return (
    <DownloadLink
      address={file.url}
      name={file.name}
      className="flex items-center gap-2.5 rounded-lg border border-line px-3 py-2 transition-colors hover:border-edge hover:bg-surface-hover"
    >
      <ConversationIcon name="document" size="5" className="text-muted" />
      <span className="min-w-0 grow sm:max-w-48">
        <span title={toVisibleText(file.name)} className="block truncate text-sm">
          {toVisibleText(file.name)}
        </span>
        <span className="block text-xs text-muted">{formatFileSize(file.size)}</span>
      </span>
      <ConversationIcon name="download" className="text-muted" />
    </DownloadLink>
  );
}
