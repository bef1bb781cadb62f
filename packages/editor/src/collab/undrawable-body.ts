import { Extension } from '@tiptap/core';
import { isChangeOrigin } from '@tiptap/extension-collaboration';
import { Plugin } from '@tiptap/pm/state';
import { type ProsemirrorBinding, ySyncPluginKey } from '@tiptap/y-tiptap';
import { createListeners } from '@velmora/core/async/listeners';
import * as Y from 'yjs';
import { BODY_FRAGMENT } from './body-document';

export interface UndrawableBody {
  extension: Extension;
  /**
   * Calls the listener when the body can no longer be drawn, and when it can again. Returns the function that
   * unsubscribes it.
   */
  onChange(listener: (isUndrawable: boolean) => void): () => void;
}

/**
 * Text outside a block, or an element between the letters of a text, is never written by our editors, and the Yjs
 * binding cannot handle it. The binding would fail, and the next click would replace the body with what the editor
 * shows. So such a body is no longer drawn and cannot be edited, until it is replaced with a new one.
 */
export function watchForUndrawable(doc: Y.Doc): UndrawableBody {
  const fragment = doc.getXmlFragment(BODY_FRAGMENT);
  const listeners = createListeners<[isUndrawable: boolean]>();
  let isUndrawable = false;
  let hasFailed = false;
  let stopDrawing = () => {};

  doc.on('beforeObserverCalls', (transaction: Y.Transaction) => {
    if (transaction.local && !isUndrawable) return;
    // Only a version from the history is written into such a body.
    if (transaction.local) hasFailed = false;
    change(
      isUndrawable
        ? hasFailed || hasUndrawablePart(fragment)
        : [...transaction.changed.keys()].some((type) => hasUndrawablePart(type, transaction)),
    );
  });

  function change(hasUndrawable: boolean): void {
    if (hasUndrawable === isUndrawable) return;
    isUndrawable = hasUndrawable;
    if (isUndrawable) stopDrawing();
    listeners.tell(isUndrawable);
  }

  return {
    onChange: listeners.on,
    extension: Extension.create({
      name: 'undrawableBody',
      // After an error, the editor still has the old body, and would replace the new one with it at the next letter.
      dispatchTransaction({ transaction, next }) {
        try {
          next(transaction);
        } catch (error) {
          if (isChangeOrigin(transaction)) {
            hasFailed = true;
            change(true);
          }
          throw error;
        }
      },
      addProseMirrorPlugins: () => [
        new Plugin({
          view(view) {
            stopDrawing = () => {
              pause(ySyncPluginKey.getState(view.state)!.binding);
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

/** The binding can pause itself, but has no public function for it. */
function pause(binding: ProsemirrorBinding): void {
  binding.prosemirrorView = null;
  (binding as unknown as { _invalidContentError: Error })._invalidContentError = new Error(
    'The body holds parts that no editor can draw.',
  );
}
