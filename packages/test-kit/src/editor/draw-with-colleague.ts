import { Editor } from '@tiptap/core';
import type { ContentEditorProps } from '@velmora/app-shared/editor/content-editor-props';
import { bytesToBase64 } from '@velmora/core/text/base64';
import { applyRemoteUpdate } from '@velmora/editor/collab/body-document';
import { createCollabParts } from '@velmora/editor/collab/collab-parts';
import { buildExtensions } from '@velmora/editor/content-editor/build/build-extensions';
import { loadEditorLibs } from '@velmora/editor/content-editor/build/editor-libs';
import { onTestFinished } from 'vitest';
import { drawEditor } from './draw-editor';

/** Draws a live body. `colleague` is a second editor, off the page, whose changes arrive at once. */
export async function drawWithColleague(html: string, props: Partial<ContentEditorProps> = {}) {
  const openBody = () =>
    createCollabParts({ person: null, channel: null, presence: () => null, mayEdit: () => true });
  const [mine, theirs] = [openBody(), openBody()];
  mine.doc.on('update', (update) => applyRemoteUpdate(theirs.doc, bytesToBase64(update)));
  theirs.doc.on('update', (update) => applyRemoteUpdate(mine.doc, bytesToBase64(update)));

  const options = { placeholder: '', undoRedo: false, extras: theirs.extensions };
  const colleague = new Editor({
    extensions: buildExtensions(await loadEditorLibs(), options),
    injectCSS: false,
  });
  onTestFinished(() => colleague.destroy());
  colleague.commands.setContent(html);

  return {
    colleague,
    ...(await drawEditor({ ...props, docMode: 'collab', extraExtensions: mine.extensions })),
  };
}
