/*
 * Shows the content of a page as read-only text in the chosen format, to be copied or saved as a
 * file. The texts arrive finished as props, so changing the format just picks another one. Until
 * `ready` is true, both buttons are disabled, because the text may still lack the body.
 */
import { exportFileName, type TransferFormat } from '@velmora/core/document/transfer/transfer-format';
import { savedToDownloadsWords } from '@velmora/core/media-file/file-words';
import { useFileDownload } from '@velmora/hooks/platform/platform-context';
import { useCopy } from '@velmora/hooks/shared/use-copy';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { Button } from '@velmora/ui/button/button';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';
import { FormatChoice } from './format-choice';

const PAGE_EXPORT_WORDS = { title: '匯出', text: '匯出的內容' };

/**
 * The Record adds one text prop for each format, named like the format. The rest parameter
 * collects them again, so `texts[format]` finds the text without a switch.
 */
export interface ExportDialogProps extends Record<TransferFormat, string> {
  /** The title of the page, used for the name of the file. */
  title: string;
  /** Whether the texts already contain the page's body. */
  ready: boolean;
  onClose: () => void;
}

export function ExportDialog({ title, ready, onClose, ...texts }: ExportDialogProps) {
  const [format, setFormat] = useState<TransferFormat>('markdown');
  const { copy, justCopied } = useCopy();
  const fileDownload = useFileDownload();
  const text = texts[format];
  // Outside the workspace services there is no toast, and the file is saved without a message.
  const toasts = useWorkspaceServices()?.toast;
  async function download() {
    const name = exportFileName(title, format);
    // The message waits for the save, so a save that rejects is not announced as done.
    await fileDownload.save({ name, type: 'text/plain;charset=utf-8', text });
    toasts?.show({ title: savedToDownloadsWords(name) });
  }

  return (
    <ModalShell
      title={PAGE_EXPORT_WORDS.title}
      onClose={onClose}
      widthClass="max-w-2xl"
      bodyClass="flex flex-col gap-3 p-4"
      footer={
        <>
          <Button variant="quiet" disabled={!ready} onClick={() => void copy(text)}>
            {justCopied() ? '已複製' : '複製'}
          </Button>
          <Button disabled={!ready} onClick={() => void download()}>
            下載檔案
          </Button>
        </>
      }
    >
      <FormatChoice value={format} onChange={setFormat} />
      <Textarea
        readOnly
        aria-label={PAGE_EXPORT_WORDS.text}
        value={text}
        className="h-[min(20rem,45vh)] resize-none font-mono"
      />
    </ModalShell>
  );
}
