/*
 * Stacks the error texts and the attachments of a send box, and draws neither part when it is
 * empty. The key of each item is bound to `onRemove` here, so a preview gets a function without
 * arguments, or none.
 */
import type { PickedItem } from '@velmora/hooks/media-editor/asset/picked-uploads';
import { StatusText } from '@velmora/ui/form/status-text';
import { memo } from 'react';
import { AttachmentPreview } from './attachment-preview';

export interface SendBoxAttachmentStripProps {
  items: readonly PickedItem[];
  error: string | null;
  /** Missing while nothing may be removed. */
  onRemove?: ((key: number) => void) | undefined;
}

/** The errors and the attachments above the text of a send box. */
export const SendBoxAttachmentStrip = memo(function SendBoxAttachmentStrip({
  items,
  error,
  onRemove,
}: SendBoxAttachmentStripProps) {
  // The general error comes first, then the failures in the order of the items. An error of null
  // with the failures null and 'x' leaves one line, 'x'.
  const errors = [error, ...items.map(({ failure }) => failure)].filter(Boolean);
  return (
    <>
      {errors.length > 0 && (
        <StatusText role="alert" tone="error" size="xs" className="px-3.5 pt-2.5 whitespace-pre-line">
          {errors.join('\n')}
        </StatusText>
      )}
      {items.length > 0 && (
        <ul aria-label="附件" className="flex max-h-24 flex-wrap gap-2 overflow-y-auto px-3.5 pt-3">
          {items.map((item) => (
            <AttachmentPreview key={item.key} item={item} onRemove={onRemove && (() => onRemove(item.key))} />
          ))}
        </ul>
      )}
    </>
  );
});
