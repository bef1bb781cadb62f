import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { readImport } from '@velmora/core/workflow/transfer/import-plan';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import type { TransferReads } from '@velmora/hooks/workflow/transfer/use-transfer-reads';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { Alert } from '@velmora/ui/modal/alert';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useMemo, useState, type DragEvent } from 'react';
import { ImportSummary } from './import-summary';
import { JsonBox } from './json-box';
import { TransferWait } from './transfer-wait';
import { useImportText } from './use-import-text';

export interface ImportDialogProps {
  reads: TransferReads;
  /** Whether the person may change the open workflow. */
  canEdit: boolean;
  openGraph: WorkflowGraph;
  onImportIntoOpen: (graph: WorkflowGraph) => void;
  /** Creates a workflow and then calls `close`, which may be late. Returns the error message, or an empty text. */
  onImportAsNew: (graph: WorkflowGraph, name: string, close: () => void) => Promise<string>;
  /** Called with the error message of `onImportAsNew` if the dialog was closed meanwhile. */
  onMissedFailure: (line: string) => void;
  onClose: () => void;
}

/** The dialog that imports a workflow. Its buttons are enabled once it shows what they would do. */
export function ImportDialog({
  reads,
  canEdit,
  openGraph,
  onImportIntoOpen,
  onImportAsNew,
  onMissedFailure,
  onClose,
}: ImportDialogProps) {
  const { text, fileName, problem, type, loadFile } = useImportText();
  const { typeOf, credentials, newWorkflowCredentials } = reads;
  // Memoised, because the failure of an attempt is only shown while its own graph is the one to import.
  const { why, intoOpen, asNew, name } = useMemo(
    () => readImport(text, { typeOf, credentials, newWorkflowCredentials, openGraph }),
    [text, typeOf, credentials, newWorkflowCredentials, openGraph],
  );
  /** The last attempt to create a workflow. `failure` is null until the site has responded. */
  const [making, setMaking] = useState<{ graph: WorkflowGraph; failure: string | null } | null>(null);
  const isMounted = useIsMounted();
  const shownGraph = useLatest(asNew?.graph);
  const isMaking = making?.failure === null;
  const wrong = problem || why || (making?.graph === asNew?.graph && making?.failure) || '';
  const isWaiting = text.trim() !== '' && why === '' && !(asNew && (intoOpen || !canEdit));

  async function makeNew() {
    if (!asNew) return;
    const { graph } = asNew;
    setMaking({ graph, failure: null });
    // After a lost response the person may already be importing another file when the workflow appears.
    const close = () => isMounted() && shownGraph.read() === graph && onClose();
    const failure = await onImportAsNew(graph, name, close);
    if (isMounted()) setMaking({ graph, failure });
    else if (failure !== '') onMissedFailure(failure);
  }

  function loadDropped(event: DragEvent) {
    const file = event.dataTransfer.files[0];
    if (!file) return;
    event.preventDefault();
    event.stopPropagation();
    void loadFile(file);
  }

  return (
    <ModalShell
      title="匯入工作流"
      unsaved={text.trim() !== ''}
      onClose={onClose}
      saving={isMaking}
      opensPlace
      widthClass="max-w-xl"
      bodyScrolls={false}
      bodyClass="gap-3 p-4"
      footer={
        <>
          <Button variant="outline" onClick={onClose}>
            取消
          </Button>
          <Button variant="outline" disabled={!asNew || isMaking} onClick={() => void makeNew()}>
            建立成新的工作流
          </Button>
          {canEdit && (
            <Button
              disabled={!intoOpen || isMaking}
              onClick={() => {
                if (intoOpen) onImportIntoOpen(intoOpen.graph);
                onClose();
              }}
            >
              匯入到現在這個工作流
            </Button>
          )}
        </>
      }
    >
      {/* The code editor would read a dropped file by itself, however large it is. */}
      <div className="contents" onDragOver={(event) => event.preventDefault()} onDropCapture={loadDropped}>
        <FilePick fileName={fileName} onPick={(file) => void loadFile(file)} />
        <JsonBox autofocus value={text} onChange={type} placeholder="或把工作流的 JSON 貼在這裡" />
      </div>
      {wrong !== '' && (
        <Alert tone="error" role="alert" className="shrink-0 wrap-anywhere">
          {wrong}
        </Alert>
      )}
      {isWaiting && <TransferWait {...reads} />}
      <ImportSummary intoOpen={canEdit ? intoOpen : null} asNew={asNew} />
    </ModalShell>
  );
}

interface FilePickProps {
  /** Empty if no file is chosen. */
  fileName: string;
  onPick: (file: File) => void;
}

export const FilePick = ({ fileName, onPick }: FilePickProps) => (
  <label
    className={cn(
      'flex shrink-0 cursor-pointer items-center gap-2 rounded-md border border-dashed border-edge p-3 text-sm',
      'transition-colors hover:border-ink',
      'has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-primary',
    )}
  >
    <Icon name="upload" className="text-muted" />
    <span className="truncate">{toVisibleText(fileName) || '選一個 JSON 檔'}</span>
    <input
      type="file"
      accept="application/json,.json"
      className="sr-only"
      onChange={({ currentTarget }) => {
        const file = currentTarget.files?.[0];
        // Otherwise the browser would report no change if the same file is picked again.
        currentTarget.value = '';
        if (file) onPick(file);
      }}
    />
  </label>
);
