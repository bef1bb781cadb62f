import { cn } from '@velmora/core/look/cn';
import { Spinner } from '@velmora/ui/status/spinner';

/** Shown in place of a picked picture until it is read or converted. */
export function PendingImageTile({ shape = 'square' }: { shape?: 'square' | 'video' }) {
  return (
    <div
      role="status"
      aria-label="圖片載入中"
      className={cn(
        'flex items-center justify-center rounded-md border border-line bg-surface',
        shape === 'square' ? 'aspect-square' : 'aspect-video',
      )}
    >
      <Spinner size={shape === 'square' ? '4' : '6'} tone="quiet" />
    </div>
  );
}
