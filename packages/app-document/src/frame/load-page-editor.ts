import { editorLoader } from '@velmora/app-shared/editor/editor-loader';

/** The page editor needs large libraries, and the sidebar must not wait for them. */
export function loadPageEditor() {
  // The editor is loaded in parallel with the page's own code. The body loads it again and reports a failure itself.
  editorLoader.load().catch(() => {});
  return import('../page/page-editor');
}
