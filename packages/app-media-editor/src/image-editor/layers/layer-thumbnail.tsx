import { pictureSourceOf } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { EditorIcon } from '../parts/editor-icon';

export function LayerThumbnail({ layer }: { layer: Layer }) {
  return (
    <span className="relative flex size-10 shrink-0 items-center justify-center overflow-hidden rounded-md bg-surface text-muted md:size-8">
      {layer.type === 'IMAGE' ? (
        <img
          src={pictureSourceOf(layer)}
          alt=""
          draggable={false}
          className="size-full rounded-md border border-ink/10 object-cover"
        />
      ) : (
        <EditorIcon name={layer.type === 'TEXT' ? 'type' : 'brush'} size={16} />
      )}
    </span>
  );
}
