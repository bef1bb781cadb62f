/*
 * Collects a text and its format for an import, typed, pasted or read from a picked file, and
 * hands both to `onImport`. The dialog does not import anything itself. Reading a file takes time,
 * so a gate decides whether its result may still be used: a newer pick or typing makes an older
 * read stale.
 */
import {
  canImportText,
  IMPORT_TOO_LARGE,
  type ImportRequest,
  MOST_IMPORT_BYTES,
} from '@velmora/core/document/transfer/import-rules';
import { importFormatOfFile, type TransferFormat } from '@velmora/core/document/transfer/transfer-format';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { readTextFile } from '@velmora/core/web/read-text-file';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useRef, useState } from 'react';
import { FormatChoice } from './format-choice';

const PAGE_IMPORT_WORDS = {
  title: '匯入',
  lead: '匯入的內容會加在頁面的最後，原有的內容不會改變。',
  text: '要匯入的內容',
  placeholder: '把 Markdown 或 JSON 貼在這裡',
  pick: '選擇檔案',
};

export interface ImportDialogProps {
  /**
   * Fills the first state and nothing more. A different value has no effect while the dialog stays
   * mounted.
   */
  start: ImportRequest | null;
  onImport: (request: ImportRequest) => void;
  onClose: () => void;
}

export function ImportDialog({ start, onImport, onClose }: ImportDialogProps) {
  const [format, setFormat] = useState<TransferFormat>(start?.format ?? 'markdown');
  const [text, setText] = useState(start?.text ?? '');
  const [problem, setProblem] = useState('');
  // Kept in state so that renders share one gate. A new gate per render would not know of the
  // reads that began before.
  const [reads] = useState(createLatestGate);
  const picker = useRef<HTMLInputElement>(null);

  async function takeFile(input: HTMLInputElement): Promise<void> {
    // Taken before the input is cleared, since clearing also empties its list of files.
    const file = input.files?.[0];
    // The browser reports no change if the same file is picked again.
    input.value = '';
    // Leaves before the gate, so a pick without a file does not make a running read stale.
    if (!file) return;
    // Begins before the size is checked. Otherwise an earlier, slower read could still put its
    // text in the box after a too large file was refused.
    const isNewest = reads.begin();
    if (file.size > MOST_IMPORT_BYTES) return setProblem(IMPORT_TOO_LARGE);
    setProblem('');
    setFormat(importFormatOfFile(file.name));
    try {
      const read = await readTextFile(file);
      // If a.md is still being read when b.md is picked, the text of a.md is dropped here, even if
      // it arrives last.
      if (isNewest()) setText(read);
    } catch (error) {
      console.warn('[document] the picked file could not be read:', error);
      // The failure of a stale read is logged but not shown, as it says nothing about the newer
      // text.
      if (isNewest()) setProblem('無法讀取這個檔案');
    }
  }

  return (
    <ModalShell
      title={PAGE_IMPORT_WORDS.title}
      unsaved={text.trim() !== ''}
      onClose={onClose}
      widthClass="max-w-2xl"
      bodyClass="flex flex-col gap-3 p-4"
      footer={
        <>
          <Button variant="quiet" onClick={onClose}>
            取消
          </Button>
          <Button disabled={!canImportText(text)} onClick={() => onImport({ format, text })}>
            匯入
          </Button>
        </>
      }
    >
      <StatusText size="xs">{PAGE_IMPORT_WORDS.lead}</StatusText>
      <FormatChoice value={format} onChange={setFormat} />
      <Textarea
        aria-label={PAGE_IMPORT_WORDS.text}
        placeholder={PAGE_IMPORT_WORDS.placeholder}
        spellCheck={false}
        value={text}
        onChange={(typed) => {
          // A file that is still being read must not replace what the person types.
          reads.begin();
          setText(typed);
        }}
        className="h-[min(16rem,30vh)] resize-none font-mono"
      />
      <Button variant="outline" className="self-start" onClick={() => picker.current?.click()}>
        {PAGE_IMPORT_WORDS.pick}
      </Button>
      <input
        ref={picker}
        hidden
        type="file"
        accept=".md,.markdown,.json,text/markdown"
        data-test="import-file"
        onChange={(event) => void takeFile(event.currentTarget)}
      />
      {problem && (
        <StatusText tone="error" role="alert">
          {problem}
        </StatusText>
      )}
    </ModalShell>
  );
}
