import { createLatestGate } from '@velmora/core/async/latest-gate';
import { readTextFile } from '@velmora/core/web/read-text-file';
import { GRAPH_TEXT_TOO_LONG, LONGEST_GRAPH_TEXT } from '@velmora/core/workflow/graph-clipboard/check-graph';
import { useState } from 'react';

interface ImportText {
  text: string;
  /** Empty if the text was typed or pasted. */
  fileName: string;
  /** The reason why the file could not be read. */
  problem: string;
}

/** The text to import, from a file or from the input. */
export function useImportText() {
  const [held, setHeld] = useState<ImportText>({ text: '', fileName: '', problem: '' });
  const [reads] = useState(createLatestGate);

  return {
    ...held,
    type(text: string) {
      reads.begin();
      setHeld({ text, fileName: '', problem: '' });
    },
    async loadFile(file: File) {
      const isNewest = reads.begin();
      const show = (text: string, problem = '') => setHeld({ text, fileName: file.name, problem });
      if (file.size > LONGEST_GRAPH_TEXT) return show('', GRAPH_TEXT_TOO_LONG);
      try {
        const text = await readTextFile(file);
        if (isNewest()) show(text);
      } catch {
        if (isNewest()) show('', '這個檔案讀不出文字，看起來不是工作流。');
      }
    },
  };
}
