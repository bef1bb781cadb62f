/*
 * Draws a run's file as a small thumbnail, with a grey box while there is no address or after the
 * image failed to load.
 */
import { useRunFilePreview } from '@velmora/hooks/workflow/run/use-run-file-preview';
import { useState } from 'react';

const PICTURES = ['image/jpeg', 'image/png', 'image/gif', 'image/webp'];

export const isPreviewablePicture = (mimeType: string): boolean => PICTURES.includes(mimeType.toLowerCase());

/** A small picture beside its name. A grey area replaces one that cannot be shown. */
export function PicturePreview({ fileId }: { fileId: string }) {
  const address = useRunFilePreview(fileId);
  // This holds the address that failed instead of a flag, so a new address is tried without a
  // reset.
  const [broken, setBroken] = useState<string>();
  if (address === undefined || address === broken)
    return <span aria-hidden className="size-10 shrink-0 rounded-md bg-surface-press" />;
  return (
    <img
      src={address}
      alt=""
      onError={() => setBroken(address)}
      className="size-10 shrink-0 rounded-md object-contain"
    />
  );
}
