/*
 * Draws a file asset as an icon, a type label, the name and the size, stacked in the middle of the
 * square.
 */
import { formatFileSize } from '@velmora/core/media-file/file-words';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { fileTypeLabel } from '@velmora/core/media-editor/asset/asset-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Icon } from '@velmora/ui/button/icon';

/** The content of the card for a file asset. It fills its parent. */
export function AssetFileCard({ asset: { name, size } }: { asset: Pick<Asset, 'name' | 'size'> }) {
  // The cleaned name is used for both the text and its tooltip, which gives the whole name when
  // two lines cut it off. The type label is worked out from the stored name instead.
  const shownName = toVisibleText(name ?? '');
  // Only a null size is left out, so an empty file still shows its 0 bytes.
  return (
    <span className="flex size-full flex-col items-center justify-center gap-1 overflow-hidden bg-surface-4 p-2 text-center text-xs">
      <Icon name="file" className="shrink-0 text-xl text-muted" />
      <span className="shrink-0 rounded-full bg-petal-blue-wash px-2 text-ink">{fileTypeLabel(name)}</span>
      <span title={shownName} className="line-clamp-2 shrink-0 wrap-anywhere text-ink">
        {shownName}
      </span>
      {size !== null && <span className="shrink-0 text-muted">{formatFileSize(size)}</span>}
    </span>
  );
}
