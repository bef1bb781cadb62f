/*
 * Renders the button that opens and closes the list of layers, with a badge for their number. The
 * number and the open state both come from the store, so the button also follows changes made
 * elsewhere, such as by the panel's own close button. Without layers, the button is disabled and
 * the badge shows 0.
 */
import { cn } from '@velmora/core/look/cn';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useEditor } from '../editor-context';
import { EditorIcon } from '../parts/editor-icon';

/** The 「圖層」 button with the number of layers. */
export function LayerListToggle() {
  const { store } = useEditor();
  // The selector returns a plain number and not the array, so its result stays equal while layers
  // are moved or edited, and changes only when one is added or removed.
  const count = useImageEditorStore(store, ({ layers }) => layers.length);
  const isOpen = useImageEditorStore(store, ({ layerListOpen }) => layerListOpen);
  return (
    <div className="absolute top-4 right-4">
      <button
        type="button"
        aria-label="圖層"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        disabled={count === 0}
        onClick={() => store.getState().toggleLayerList()}
        className={cn(
          'flex size-10 items-center justify-center rounded-xl border border-line bg-surface-2 text-ink shadow-md transition-colors not-disabled:hover:bg-surface disabled:cursor-not-allowed disabled:text-muted md:size-12',
          isOpen && 'border-primary bg-primary text-white not-disabled:hover:bg-primary-hover',
        )}
      >
        <EditorIcon name="layers" size={28} />
      </button>
      {/* This is outside of the button, so that the number is not part of the button's name. */}
      <span
        data-test="layer-count"
        className={cn(
          'pointer-events-none absolute -top-1.5 -right-1.5 min-w-5 rounded-full border border-primary bg-primary px-1 text-center text-xs/4.5 font-semibold text-white',
          isOpen && 'border-primary-200 bg-white text-primary-600',
        )}
      >
        {count}
      </span>
    </div>
  );
}
