import { Extension, isMacOS } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';

/**
 * When 復原 and 重做 are chosen in a menu, they arrive as the browser's own commands, which the Yjs binding does not
 * handle. The browser would undo its last change of the page's elements, even if they have changed since. So they act
 * like their keys.
 */
export const MenuUndo = Extension.create({
  name: 'menuUndo',
  addProseMirrorPlugins() {
    function beforeinput(view: EditorView, event: InputEvent): boolean {
      if (event.inputType !== 'historyUndo' && event.inputType !== 'historyRedo') return false;
      event.preventDefault();
      const key = new KeyboardEvent('keydown', {
        key: event.inputType === 'historyUndo' ? 'z' : 'y',
        [isMacOS() ? 'metaKey' : 'ctrlKey']: true,
      });
      if (view.editable) view.someProp('handleKeyDown', (handle) => handle(view, key));
      return true;
    }
    return [new Plugin({ props: { handleDOMEvents: { beforeinput } } })];
  },
});
