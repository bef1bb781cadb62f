import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';

/** The editor for a program, a formula or a JSON text. Nothing is shown until it has loaded. */
export const CodeBox = lazyPart(async () => (await import('./code-box-editor')).CodeBoxEditor);
