import type { Editor } from '@tiptap/core';

/** Fires a paste at an editor without the real clipboard, which all test files share. */
export function pasteInto(
  editor: Editor,
  { text, html, files = [] }: { text?: string; html?: string; files?: File[] },
): void {
  const clipboardData = new DataTransfer();
  if (text) clipboardData.setData('text/plain', text);
  if (html) clipboardData.setData('text/html', html);
  for (const file of files) clipboardData.items.add(file);
  editor.view.dom.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
}
