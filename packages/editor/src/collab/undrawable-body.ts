import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';
import { type ProsemirrorBinding, ySyncPluginKey } from '@tiptap/y-tiptap';
import { createListeners } from '@velmora/core/async/listeners';
import * as Y from 'yjs';
import { BODY_FRAGMENT } from './body-document';

export interface UndrawableBody {
  extension: Extension;
  /**
   * Calls the listener when the body can no longer be drawn, and when a new editor may be able to draw it. Returns the
   * function that unsubscribes it.
   */
  onChange(listener: (isUndrawable: boolean) => void): () => void;
}

/**
 * Text outside a block, or an element between the letters of a text, is never written by our editors, and the Yjs
 * binding cannot handle it. The binding would fail, and the next click would replace the body with what the editor
 * shows. So such a body is no longer drawn and cannot be edited, until it is replaced with a new one.
 *
 * The same holds after any other error, because the editor has missed a change. A new editor can often draw the body.
 */
export function watchForUndrawable(doc: Y.Doc): UndrawableBody {
  const fragment = doc.getXmlFragment(BODY_FRAGMENT);
  const listeners = createListeners<[isUndrawable: boolean]>();
  let isUndrawable = false;
  let hasDrawn = false;
  let stopDrawing = () => {};

  doc.on('beforeObserverCalls', (transaction: Y.Transaction) => {
    if (transaction.changed.size === 0 || (transaction.local && !isUndrawable)) return;
    change(
      isUndrawable
        ? hasUndrawablePart(fragment)
        : [...transaction.changed.keys()].some((type) => hasUndrawablePart(type, transaction)),
    );
  });

  function change(hasUndrawable: boolean): void {
    if (hasUndrawable === isUndrawable) return;
    isUndrawable = hasUndrawable;
    if (isUndrawable) stopDrawing();
    listeners.tell(isUndrawable);
  }

  function drawn(isDrawn: boolean): void {
    if (isDrawn) hasDrawn ||= fragment.length > 0;
    else {
      // This lets the host create a new editor. If an editor already fails at its first body, a new one would fail too.
      if (hasDrawn) listeners.tell(false);
      change(true);
    }
  }

  return {
    onChange: listeners.on,
    extension: Extension.create({
      name: 'undrawableBody',
      addProseMirrorPlugins: () => [
        new Plugin({
          view(view) {
            const { binding }: { binding: ProsemirrorBinding } = ySyncPluginKey.getState(view.state)!;
            watchDrawing(binding, drawn);
            stopDrawing = () => {
              pause(binding);
              // The binding decides whether the editor can be edited, and the view only asks for it when its props
              // change.
              view.setProps({});
            };
            return {};
          },
        }),
      ],
    }),
  };
}

/**
 * Whether the content has a part that no editor can draw. With `since`, only what arrived in that transaction is
 * checked.
 */
export function hasUndrawablePart(parent: Pick<Y.XmlFragment, '_start'>, since?: Y.Transaction): boolean {
  for (let item = parent._start; item; item = item.right) {
    if (item.deleted || !item.countable) continue;
    const part = item.content instanceof Y.ContentType ? item.content.type : null;
    if (parent instanceof Y.XmlText ? !(item.content instanceof Y.ContentString) : !isAllowedIn(parent, part))
      return true;
    const isNew = !since || item.id.clock >= (since.beforeState.get(item.id.client) ?? 0);
    if (part && isNew && hasUndrawablePart(part, since)) return true;
  }
  return false;
}

const isAllowedIn = (parent: object, part: object | null) =>
  part instanceof Y.XmlElement || (part instanceof Y.XmlText && parent instanceof Y.XmlElement);

/** Calls `drawn` after each change that the binding has drawn, or failed to draw. The binding does not report errors. */
function watchDrawing(binding: ProsemirrorBinding, drawn: (isDrawn: boolean) => void): void {
  const draw = binding._observeFunction;
  function observe(...change: Parameters<typeof draw>): void {
    let isDrawn = false;
    try {
      draw(...change);
      isDrawn = true;
    } finally {
      // The binding would write its old body at the next event, for example when the editor loses the focus.
      if (!isDrawn) pause(binding);
      drawn(isDrawn);
    }
  }
  binding.type.unobserveDeep(draw);
  binding.type.observeDeep(observe);
  Object.assign(binding, { _observeFunction: observe });
}

/** The binding can pause itself, but has no public function for it. */
function pause(binding: ProsemirrorBinding): void {
  binding.prosemirrorView = null;
  (binding as unknown as { _invalidContentError: Error })._invalidContentError = new Error(
    'The body holds parts that no editor can draw.',
  );
}
