import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';

/** The editor for a program, a formula or a JSON text. Nothing is shown until it has loaded. */
export const CodeBox = lazyPart(async () => (await loadEditor()).CodeBoxEditor);

/** Loads the editor before it is needed. If that fails, the first editor on the screen loads it again. */
export async function preloadCodeBox(): Promise<void> {
  await loadEditor().catch(() => {});
}

function loadEditor() {
  return import('./code-box-editor');
}
