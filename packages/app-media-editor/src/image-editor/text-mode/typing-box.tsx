import { handleSizesOf, marksScaleOf } from '@velmora/core/media-editor/image-editor/marks';
import { textLayerOf } from '@velmora/core/media-editor/image-editor/text-layer';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useLayoutEffect, useRef, useSyncExternalStore } from 'react';
import { useEditor } from '../editor-context';
import { layerGroupPlaceOf } from '../stage/layer-group';
import type { StageGeometry } from '../stage/stage-geometry';
import { LEAST_TEXT_WIDTH, TEXT_LINE_HEIGHT, TEXT_PADDING } from '../stage/text/rich-text-layout';
import type { TextBoxes } from '../stage/text/text-boxes';
import type { TextEditor } from './text-editor';
import { useTextEditor } from './text-editor-provider';

export interface TypingBoxProps {
  geometry: StageGeometry;
  textBoxes: TextBoxes;
}

/** Shows the text that is being typed exactly where the canvas would draw it. */
export function TypingBox({ geometry, textBoxes }: TypingBoxProps) {
  const { store } = useEditor();
  const textEditor = useTextEditor();
  const layer = useImageEditorStore(store, ({ layers, editingTextLayerId }) =>
    textLayerOf(layers.find(({ id }) => id === editingTextLayerId)),
  );
  const zoom = useImageEditorStore(store, ({ canvasZoom }) => canvasZoom);
  const { size, offset, scale } = useSyncExternalStore(geometry.subscribe, geometry.viewport);
  const box = useSyncExternalStore(textBoxes.subscribe, () => layer && textBoxes.layoutOf(layer));
  const view = useRef<HTMLDivElement>(null);
  const typedLayerId = textEditor && box ? layer?.id : undefined;
  useLayoutEffect(() => {
    if (typedLayerId !== undefined) showWordsIn(view.current!);
  }, [typedLayerId]);
  if (!textEditor || !layer || !box) return null;
  const { x, y, width, height } = { ...layer, ...box };
  const place = layerGroupPlaceOf(layer, { x, y, width, height });
  const { frameLine } = handleSizesOf(layer.scale * marksScaleOf(zoom));
  return (
    // This is clipped and cannot scroll, because the text would otherwise move when the browser scrolls to the caret.
    <div ref={view} className="pointer-events-none absolute top-0 left-0 overflow-clip" style={size}>
      <div
        data-test="image-editor-typing-box"
        data-layer-id={layer.id}
        onMouseDown={(event) => {
          // A press beside the text would take its focus.
          if (!textEditor.editor.view.dom.contains(event.target as Element)) event.preventDefault();
        }}
        className="pointer-events-auto absolute top-0 left-0 box-content w-max origin-top-left cursor-text whitespace-pre select-text"
        style={{
          padding: TEXT_PADDING,
          minWidth: LEAST_TEXT_WIDTH,
          // The browser rounds positions at the original font size, as the canvas does. So the text is scaled
          // afterwards.
          transform: [
            `translate(${offset.x}px, ${offset.y}px) scale(${scale})`,
            `translate(${place.x}px, ${place.y}px) rotate(${place.rotation}deg) scale(${place.scaleX})`,
            `translate(${-place.offsetX}px, ${-place.offsetY}px)`,
          ].join(' '),
          font: `${layer.defaultFontSize}px/${TEXT_LINE_HEIGHT} ${layer.defaultFontFamily}`,
          color: layer.defaultColor,
          textAlign: layer.textAlign,
          opacity: layer.opacity,
        }}
      >
        <TypedWords textEditor={textEditor} layerId={layer.id} ring={frameLine - TEXT_PADDING} />
      </div>
    </div>
  );
}

/**
 * Scrolls to a new text, because the middle of the canvas may be out of view. If the text is visible, nothing scrolls.
 */
function showWordsIn(view: HTMLElement): void {
  const words = view.firstElementChild!;
  const seen = view.getBoundingClientRect();
  const { left, right, top, bottom } = words.getBoundingClientRect();
  const isSeen = left < seen.right && right > seen.left && top < seen.bottom && bottom > seen.top;
  if (!isSeen) words.scrollIntoView({ block: 'center', inline: 'center' });
}

/**
 * Contains the text editor. This is a separate component, because its cleanup then runs before React removes the
 * element. The browser does not report the end of a composition in a removed element.
 */
function TypedWords({
  textEditor,
  layerId,
  ring,
}: {
  textEditor: TextEditor;
  layerId: string;
  /** The width of the layer's frame inside of the text box. The selection is not painted over it. */
  ring: number;
}) {
  const slot = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => textEditor.open(layerId, slot.current!), [textEditor, layerId]);
  return <div ref={slot} className={WORDS_CLASS} style={{ clipPath: `inset(${ring}px)` }} />;
}

/**
 * Selected text keeps its colour, because that may be what is being changed. Underlines are at the same position as on
 * the canvas. The images are the library's own markers for the caret.
 */
const WORDS_CLASS =
  'selection:bg-transparent selection:text-current focus-within:selection:bg-primary/25 *:outline-none [&_img]:inline [&_img]:size-0 [&_p]:min-h-[1.5em] [&_u]:decoration-[max(1px,calc(1em/15))] [&_u]:underline-offset-[calc(1em/15)] [&_u]:[text-decoration-skip-ink:none]';
