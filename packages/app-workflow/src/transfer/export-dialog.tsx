/*
 * Shows the graph on the canvas as JSON text in a modal, to be copied or saved as a file. The text
 * is derived from the graph and from what `reads` has loaded so far, and it is null as long as the
 * credentials are missing. While it is null, a waiting notice takes the place of the JSON box, and
 * both the copy and the download button are disabled. A download is built from the same text that
 * the box shows.
 */
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { exportFileOf, exportGraph, fileNameFor } from '@velmora/core/workflow/transfer/export-graph';
import { savedToDownloadsWords } from '@velmora/core/media-file/file-words';
import { useFileDownload } from '@velmora/hooks/platform/platform-context';
import { useCopy } from '@velmora/hooks/shared/use-copy';
import type { TransferReads } from '@velmora/hooks/workflow/transfer/use-transfer-reads';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useMemo, useState } from 'react';
import { JsonBox } from './json-box';
import { TransferWait } from './transfer-wait';

export interface ExportDialogProps {
  /** The graph on the canvas, including unsaved changes. */
  graph: WorkflowGraph;
  /**
   * Also carries the failure flag and the retry function, which the waiting notice needs.
   */
  reads: TransferReads;
  workflowName: string;
  onClose: () => void;
}

export function ExportDialog({ graph, reads, workflowName, onClose }: ExportDialogProps) {
  const { typeOf, credentials } = reads;
  // Memoised, so that a render caused by copying or by a new date does not export the graph again.
  const text = useMemo(
    () => (credentials ? exportGraph(graph, { typeOf, credentials }) : null),
    [graph, typeOf, credentials],
  );
  // Without its type, it is not known which fields of a node contain a password, so the person must look themselves.
  const unknownCount = text === null ? 0 : graph.nodes.filter(({ type }) => !typeOf(type)).length;
  // The date that is part of the shown file name. Each download sets it again, so a dialog that
  // stays open past midnight shows the name under which the file was last saved.
  const [at, setAt] = useState(() => new Date());
  const { copy, justCopied } = useCopy();
  const fileDownload = useFileDownload();

  const toasts = useWorkspaceServices()?.toast;

  async function download() {
    // The button is disabled in this case, but the check also narrows the type for the call below.
    if (text === null) return;
    // One date serves both the name in the dialog and the name of the file, so the two agree.
    const now = new Date();
    setAt(now);
    const file = exportFileOf(text, workflowName, now);
    await fileDownload.save(file);
    // Comes after the awaited save, so a save that throws shows no success message.
    toasts?.show({ title: savedToDownloadsWords(file.name) });
  }

  return (
    <ModalShell
      title="匯出工作流 JSON"
      onClose={onClose}
      widthClass="max-w-2xl"
      bodyScrolls={false}
      bodyClass="gap-3 p-4"
      footer={
        <>
          <Button variant="outline" onClick={onClose}>
            關閉
          </Button>
          <Button variant="outline" disabled={text === null} onClick={() => void copy(text ?? '')}>
            <Icon name={justCopied() ? 'check' : 'copy'} />
            {justCopied() ? '已複製' : '複製'}
          </Button>
          <Button disabled={text === null} onClick={() => void download()}>
            <Icon name="download" />
            匯出 JSON
          </Button>
        </>
      }
    >
      <p className="flex min-w-0 shrink-0 items-center gap-1.5 text-sm text-muted">
        <Icon name="download" />
        <span className="truncate">{fileNameFor(workflowName, at)}</span>
      </p>
      {unknownCount > 0 && (
        <StatusText tone="warning" className="shrink-0">
          有 {unknownCount} 個「不認識的節點」會原封不動匯出，裡面可能還有密碼或密鑰。
        </StatusText>
      )}
      {text === null ? <TransferWait {...reads} /> : <JsonBox readOnly rows={16} value={text} />}
    </ModalShell>
  );
}
