import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';

/**
 * 復原 and 重做 of a menu come as the browser's own commands, which the Yjs binding does not hear. The browser would
 * take back its last edit of the page's elements, whatever has become of them since.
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
