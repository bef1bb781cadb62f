import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';

/** The box for a program, a formula or a JSON text. Nothing is drawn until its editor has loaded. */
export const CodeBox = lazyPart(async () => (await loadEditor()).CodeBoxEditor);

/** Loads the editor ahead of the first box. A failure is left to that box, which loads it anew. */
export async function preloadCodeBox(): Promise<void> {
  await loadEditor().catch(() => {});
}

function loadEditor() {
  return import('./code-box-editor');
}
