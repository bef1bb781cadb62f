import { StatusText } from '@velmora/ui/form/status-text';
import { type ComponentProps, useState } from 'react';

/**
 * A clip with the browser's controls. Many phones record in a format that browsers cannot show, and a message then says
 * so.
 */
export function ClipPlayer({ onLoadedMetadata, ...clip }: Omit<ComponentProps<'video'>, 'onError'>) {
  const [isUnplayable, setUnplayable] = useState(false);
  return (
    <>
      <video
        {...clip}
        controls
        onError={() => setUnplayable(true)}
        onLoadedMetadata={(event) => {
          // If the picture has no width, the browser can only play the sound.
          setUnplayable(event.currentTarget.videoWidth === 0);
          onLoadedMetadata?.(event);
        }}
      />
      {isUnplayable && (
        <StatusText tone="warning" role="alert">
          這部影片無法在這裡播放。下載後可以用其他程式觀看。
        </StatusText>
      )}
    </>
  );
}
