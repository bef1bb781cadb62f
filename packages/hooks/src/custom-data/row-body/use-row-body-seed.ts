import type { Editor } from '@tiptap/core';
import { useState } from 'react';

/** Puts the Default Value of 內容 into the editor of a new row, as soon as there is one. */
export interface RowBodySeed {
  seedBody(text: string): void;
  editorReady(editor: Editor): void;
}

export const useRowBodySeed = (): RowBodySeed => useState(createRowBodySeed)[0];

function createRowBodySeed(): RowBodySeed {
  let editor: Editor | null = null;
  let waiting: string | null = null;

  async function write(): Promise<void> {
    // oxlint-disable-next-line no-restricted-imports -- loaded on first use
    const { writeDefaultBody } = await import('@velmora/editor/collab/editor-body');
    if (!editor || editor.isDestroyed || waiting === null) return;
    writeDefaultBody(editor, waiting);
    waiting = null;
  }

  return {
    seedBody(text) {
      waiting = text;
      void write();
    },
    editorReady(ready) {
      editor = ready;
      if (waiting !== null) void write();
    },
  };
}
