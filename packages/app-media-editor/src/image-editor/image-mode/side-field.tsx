import { leadingNumberOf } from '@velmora/core/media-editor/image-editor/canvas-size';
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import {
  imageLayerOf,
  LEAST_TYPED_SIDE,
  shownLayerSize,
  typedLayerSize,
} from '@velmora/core/media-editor/image-editor/image-layer-rules';
import type { ImageLayer } from '@velmora/core/media-editor/image-editor/layer';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useId, useState } from 'react';
import { useEditor } from '../editor-context';
import { ToolbarNumberInput } from '../parts/toolbar-number-input';
import { useNumberDraft } from '../parts/use-number-draft';

export interface SideFieldProps {
  layer: ImageLayer;
  dimension: keyof Size;
  label: string;
  keepRatio: boolean;
}

/**
 * The width or height of a picture as it is shown. Typing changes only the input, until it is left or Enter is pressed.
 */
export function SideField({ layer, dimension, label, keepRatio }: SideFieldProps) {
  const { store } = useEditor();
  const id = useId();
  const shown = shownLayerSize(layer)[dimension];
  const { draft, setDraft, reset } = useNumberDraft(shown);

  const commit = () => {
    reset();
    const { layers, updateLayer } = store.getState();
    const picture = imageLayerOf(layers.find((each) => each.id === layer.id));
    if (!picture || leadingNumberOf(draft) === shownLayerSize(picture)[dimension]) return;
    const changes = typedLayerSize(picture, dimension, draft, keepRatio);
    if (changes) updateLayer(picture.id, changes);
  };
  const box = useCommittedBox(commit, draft !== String(shown));

  return (
    <div className="flex items-center gap-2">
      <label htmlFor={id} className="flex-1 text-xs text-muted">
        {label}
      </label>
      <ToolbarNumberInput
        id={id}
        ref={box}
        min={LEAST_TYPED_SIDE}
        value={draft}
        onChange={({ target }) => setDraft(target.value)}
        onKeyDown={(event) => {
          if (event.key === 'Enter' && !isImeKey(event.nativeEvent)) event.currentTarget.blur();
        }}
        onBlur={reset}
        className="w-20"
      />
      <span className="text-xs text-muted">px</span>
    </div>
  );
}

/**
 * Applies the value at the browser's own change event, because React's `onChange` is called for each letter. A press on
 * the canvas unmounts the whole panel before the input loses the focus, so the typed text is applied then.
 */
function useCommittedBox(commit: () => void, isWaiting: boolean) {
  const latest = useLatest({ commit, isWaiting });
  const [box, setBox] = useState<HTMLInputElement | null>(null);
  useEffect(() => {
    if (!box) return;
    const handle = () => latest.read().commit();
    box.addEventListener('change', handle);
    return () => box.removeEventListener('change', handle);
  }, [box, latest]);
  useEffect(
    () => () => {
      const { commit: commitNow, isWaiting: hasWords } = latest.read();
      if (hasWords) commitNow();
    },
    [latest],
  );
  return setBox;
}
