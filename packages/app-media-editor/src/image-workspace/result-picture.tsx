/*
 * Shows a picture under a shimmer until the parent reports it as loaded, and tries again after an
 * error. An error raises `failures`, the effect waits for a time based on that number and then
 * copies it into `attempt`. The changed key makes React mount a new image element, which loads the
 * same `src` again.
 */
import { cn } from '@velmora/core/look/cn';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers } from '@velmora/core/time/timers';
import { useEffect, useState } from 'react';
import { ShimmerOverlay } from '../result/shimmer-overlay';

export interface ResultPictureProps {
  src: string;
  alt: string;
  isLoaded: boolean;
  onLoad(): void;
}

/** A generated picture, hidden until it has loaded. It has been paid for, so loading is repeated if it fails. */
export function ResultPicture({ src, alt, isLoaded, onLoad }: ResultPictureProps) {
  const [failures, setFailures] = useState(0);
  const [attempt, setAttempt] = useState(0);
  useEffect(() => {
    if (failures === 0) return;
    // After the second error `failures` is 2 while `attempt` stays 1 until the wait is over. The
    // returned function is the effect's cleanup, so it runs before the next wait and on
    // unmounting.
    return systemTimers.after(doublingWaitMs(failures), () => setAttempt(failures));
  }, [failures]);

  return (
    <>
      {!isLoaded && (
        <>
          <ShimmerOverlay />
          <span className="absolute text-sm text-primary-ink">載入中...</span>
        </>
      )}
      <img
        key={attempt}
        src={src}
        alt={alt}
        onLoad={onLoad}
        onError={() => setFailures((count) => count + 1)}
        className={cn(
          'size-full object-contain transition duration-500 group-hover/result:scale-105',
          !isLoaded && 'opacity-0',
        )}
      />
      <div className="pointer-events-none absolute inset-0 rounded-md border border-ink/10" />
    </>
  );
}
