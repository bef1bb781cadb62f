import type { ImageLayer, Layer } from '@velmora/core/media-editor/image-editor/layer';
import { drawCovering } from '@velmora/core/web/platform/draw-covering';
import { useLayoutEffect, useRef } from 'react';
import { EditorIcon } from '../parts/editor-icon';
import { useWholePicture } from '../stage/use-whole-picture';

export function LayerThumbnail({ layer }: { layer: Layer }) {
  return (
    <span className="relative flex size-10 shrink-0 items-center justify-center overflow-hidden rounded-md bg-surface text-muted md:size-8">
      {layer.type === 'IMAGE' ? (
        <LayerPicture layer={layer} />
      ) : (
        <EditorIcon name={layer.type === 'TEXT' ? 'type' : 'brush'} size={16} />
      )}
    </span>
  );
}

/** Twice the size on the screen, for high-resolution displays. */
const DRAWN_SIDE = 80;

/**
 * Shows the picture that the canvas has already loaded. Its address may be on any host, which an `<img>` would contact.
 */
function LayerPicture({ layer }: { layer: ImageLayer }) {
  const { picture } = useWholePicture(layer);
  const canvas = useRef<HTMLCanvasElement>(null);

  useLayoutEffect(() => {
    const pen = canvas.current?.getContext('2d');
    if (!pen) return;
    pen.clearRect(0, 0, DRAWN_SIDE, DRAWN_SIDE);
    if (picture) drawCovering(pen, picture, { width: DRAWN_SIDE, height: DRAWN_SIDE });
  }, [picture]);

  return (
    <canvas
      ref={canvas}
      width={DRAWN_SIDE}
      height={DRAWN_SIDE}
      className="size-full rounded-md border border-ink/10"
    />
  );
}
