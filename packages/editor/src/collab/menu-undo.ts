import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';

/**
 * When 復原 and 重做 are chosen in a menu, they arrive as the browser's own commands, which the Yjs binding does not
 * handle. The browser would undo its last change of the page's elements, even if they have changed since.
 */
export const MenuUndo = Extension.create({
  name: 'menuUndo',
  addProseMirrorPlugins() {
    const { editor } = this;
    function beforeinput(_view: unknown, event: InputEvent): boolean {
      if (event.inputType !== 'historyUndo' && event.inputType !== 'historyRedo') return false;
      event.preventDefault();
      if (editor.isEditable) editor.commands[event.inputType === 'historyUndo' ? 'undo' : 'redo']();
      return true;
    }
    return [new Plugin({ props: { handleDOMEvents: { beforeinput } } })];
  },
});
