/*
 * Renders the list of layers, in which each one can be selected, dragged by its grip, locked or
 * deleted. The panel reads the layers and the selected id from the store and hands them to the
 * rows, which call the store's actions themselves. All rows share one handler for the grip.
 */
import { cn } from '@velmora/core/look/cn';
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useFirstRowsFirst } from '@velmora/hooks/shared/use-first-rows-first';
import { IconButton } from '@velmora/ui/button/icon-button';
import { keepFocusIn } from '@velmora/ui/button/keep-focus-in';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { memo } from 'react';
import { useEditor } from '../editor-context';
import { EditorIcon } from '../parts/editor-icon';
import { layerName } from './layer-name';
import { LayerThumbnail } from './layer-thumbnail';
import { type GripPress, useLayerDragSort } from './use-layer-drag-sort';

/**
 * This is both the panel's data-test attribute and part of the selector for keepFocusInPanel, so
 * the attribute is not only there for tests.
 */
const PANEL = 'image-editor-layers';

// Both functions are created only once. React would call a new one at each render, as if a row had been removed.
const keepFocusInEditor = keepFocusIn('[data-test="image-editor"]');
const keepFocusInPanel = keepFocusIn(`[data-test="${PANEL}"]`);

/** The 「圖層」 panel, with the top layer first. In a narrow window, it leaves room for a toolbar with two rows. */
export function LayerPanel() {
  const { store } = useEditor();
  // The store keeps the bottom layer first. The copy is made outside of the selector, which would
  // otherwise return a new array at each call, never equal to the last one. The array in the store
  // must not be reversed in place.
  const layers = useImageEditorStore(store, (state) => state.layers).toReversed();
  const pickedId = useImageEditorStore(store, ({ selectedLayerId }) => selectedLayerId);
  const pressGrip = useLayerDragSort();
  return (
    <section
      ref={keepFocusInEditor}
      tabIndex={-1}
      aria-label="圖層"
      data-test={PANEL}
      className="fixed top-1/2 left-1/2 flex max-h-[70vh] w-[min(22.5rem,100vw-7rem)] -translate-1/2 flex-col rounded-xl border border-line bg-surface-2 shadow-md outline-none md:absolute md:top-20 md:right-4 md:left-auto md:max-h-[calc(100%-6rem)] md:w-55 md:translate-0 md:max-lg:top-30 md:max-lg:max-h-[calc(100%-8.5rem)]"
    >
      <header
        role="none"
        className="flex h-11 shrink-0 items-center justify-between border-b border-line pr-2 pl-3"
      >
        <h2 className="font-semibold">圖層</h2>
        <IconButton label="關閉" onClick={store.getState().closeLayerList}>
          <EditorIcon name="x" size={20} />
        </IconButton>
      </header>
      <ul className="flex min-h-0 flex-col gap-0.5 overflow-y-auto p-1.5 max-md:[scrollbar-width:none]">
        {useFirstRowsFirst(layers).map((layer) => (
          <LayerRow key={layer.id} layer={layer} isPicked={layer.id === pickedId} pressGrip={pressGrip} />
        ))}
      </ul>
    </section>
  );
}

interface LayerRowProps {
  /**
   * The comparison by memo is by identity, so a row is skipped only if the store keeps the same
   * object for a layer that did not change.
   */
  layer: Layer;
  /**
   * With a boolean in place of the selected id, a new selection changes the props of just two
   * rows: the one that loses it and the one that gains it.
   */
  isPicked: boolean;
  /**
   * This must stay the same function between renders, or memo has no effect.
   */
  pressGrip: GripPress;
}

/** With `memo`, a row is not rendered again while another layer is dragged on the canvas. */
const LayerRow = memo(function LayerRow({ layer, isPicked, pressGrip }: LayerRowProps) {
  // The actions are read without a subscription, as a row that subscribed to the whole state would
  // be rendered at each change of the store.
  const { selectLayer, editTextFromPanel, toggleLayerLock, removeLayer } = useEditor().store.getState();
  const { id, type, isLocked } = layer;
  const name = layerName(layer);
  // The button with the name stretches over the whole row by its after element, so that a click
  // beside the text counts too. The grip and the two icon buttons need their z-10 to lie above it,
  // or else a press on them would select the layer. For a text layer, the click starts editing
  // instead of only selecting.
  return (
    <li
      ref={keepFocusInPanel}
      data-layer-id={id}
      className={cn(
        'relative flex shrink-0 items-center gap-1 rounded-lg border border-transparent py-1.5 pr-1 pl-0.5 hover:bg-surface-hover',
        isPicked && 'border-primary bg-primary-wash text-primary-ink hover:bg-primary-wash',
      )}
    >
      <span
        data-test="layer-grip"
        onPointerDown={(event) => pressGrip(event, id)}
        className="relative z-10 flex shrink-0 cursor-grab touch-none text-muted hover:text-ink active:cursor-grabbing"
      >
        <EditorIcon name="grip" size={16} />
      </span>
      <button
        type="button"
        aria-pressed={isPicked}
        onClick={() => (type === 'TEXT' ? editTextFromPanel(id) : selectLayer(layer))}
        className="flex min-w-0 grow cursor-pointer items-center gap-2 text-left outline-none after:absolute after:inset-0 after:rounded-lg focus-visible:after:outline-2 focus-visible:after:outline-primary"
      >
        <LayerThumbnail layer={layer} />
        <span className="truncate">{name}</span>
      </button>
      <Tooltip content="鎖定">
        <IconButton
          label="鎖定"
          aria-pressed={isLocked}
          onClick={() => toggleLayerLock(id)}
          className="relative z-10 aria-pressed:bg-transparent aria-pressed:text-warning"
        >
          <EditorIcon name={isLocked ? 'lock' : 'unlock'} size={18} />
        </IconButton>
      </Tooltip>
      <Tooltip content="刪除">
        <IconButton label="刪除" tone="danger" className="relative z-10" onClick={() => removeLayer(id)}>
          <EditorIcon name="trash" size={18} />
        </IconButton>
      </Tooltip>
    </li>
  );
});
