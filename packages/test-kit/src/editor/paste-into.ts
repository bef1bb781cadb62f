import type { Editor } from '@tiptap/core';

/**
 * Fires a paste at an editor without the real clipboard, which all test files share. Code editors also name the `language` of
 * a copied text.
 */
export function pasteInto(
  editor: Editor,
  { text, html, language, files = [] }: { text?: string; html?: string; language?: string; files?: File[] },
): void {
  const clipboardData = new DataTransfer();
  if (text) clipboardData.setData('text/plain', text);
  if (html) clipboardData.setData('text/html', html);
  if (language) clipboardData.setData('vscode-editor-data', JSON.stringify({ version: 1, mode: language }));
  for (const file of files) clipboardData.items.add(file);
  editor.view.dom.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
}
