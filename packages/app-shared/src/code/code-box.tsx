import { lazy, Suspense } from 'react';
import type { CodeBoxProps } from './code-box-editor';

/** The box for a program, a formula or a JSON text. Nothing is drawn until its editor has loaded. */
export function CodeBox(props: CodeBoxProps) {
  return (
    <Suspense fallback={null}>
      <LazyCodeBoxEditor {...props} />
    </Suspense>
  );
}

/** Loads the editor ahead of the first box. A failure is left to that box, which loads it anew. */
export async function preloadCodeBox(): Promise<void> {
  await loadEditor().catch(() => {});
}

const LazyCodeBoxEditor = lazy(async () => ({ default: (await loadEditor()).CodeBoxEditor }));

function loadEditor() {
  return import('./code-box-editor');
}
