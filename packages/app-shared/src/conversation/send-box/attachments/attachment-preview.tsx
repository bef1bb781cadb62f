/*
 * Draws one picked item as a list entry, either as a picture tile or as a box with an icon, the
 * name and the size. The status of the item decides the rest: a running upload gets a cover with
 * its progress, and a failed one gets a box with a danger border. The text of the failure is not
 * drawn here.
 */
import { cn } from '@velmora/core/look/cn';
import { formatFileSize } from '@velmora/core/media-file/file-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { PickedItem } from '@velmora/hooks/media-editor/asset/picked-uploads';
import { UploadingCover, UploadingPictureTile } from '../../../asset-picker/uploading-picture-tile';
import { ConversationIcon } from '../../conversation-icon';

export interface AttachmentPreviewProps {
  item: PickedItem;
  /**
   * Without it the remove button is left out, and the item can only be looked at.
   */
  onRemove?: (() => void) | undefined;
}

/** One attachment in the send box. */
export function AttachmentPreview({ item, onRemove }: AttachmentPreviewProps) {
  const { name, size, preview, progress } = item;
  // Also sets `aria-busy`, so that assistive technology knows the entry is still changing.
  const uploading = item.status === 'uploading';
  // A failed picture leaves the picture tile and is drawn as a box like any other file, where the
  // border shows the failure.
  const failed = item.status === 'failed';
  return (
    <li aria-busy={uploading} className="group relative">
      {item.isImage && !failed ? (
        <UploadingPictureTile name={name} preview={preview} uploading={uploading} progress={progress} />
      ) : (
        <div
          className={cn(
            'relative flex h-16 items-center gap-2 overflow-hidden rounded-md border bg-surface-4 px-3 text-xs',
            failed ? 'border-danger' : 'border-line',
          )}
        >
          <ConversationIcon name="document" size="4" className="text-muted" />
          <div className="flex max-w-32 flex-col gap-0.5">
            <span title={toVisibleText(name)} className="truncate">
              {toVisibleText(name)}
            </span>
            <span className="text-muted">{formatFileSize(size)}</span>
          </div>
          {uploading && <UploadingCover progress={progress} className="bg-surface-4/90" />}
        </div>
      )}
      {onRemove && (
        <button
          type="button"
          aria-label={`移除「${name}」`}
          onClick={() => onRemove()}
          className="absolute -top-1.5 -right-1.5 flex size-5 cursor-pointer items-center justify-center rounded-full border border-edge bg-surface-2 text-muted hover-tool transition-opacity group-hover:hover-tool-shown hover:text-ink focus-visible:hover-tool-shown"
        >
          <ConversationIcon name="close" size="3" />
        </button>
      )}
    </li>
  );
}
