import type { TransferReads } from '@velmora/hooks/workflow/transfer/use-transfer-reads';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';

/** Stands in a dialog as long as the credentials and node types were not read. */
export function TransferWait({ hasFailed, readAgain }: Pick<TransferReads, 'hasFailed' | 'readAgain'>) {
  if (!hasFailed) return <StatusText role="status">載入中…</StatusText>;
  return (
    <div className="flex flex-wrap items-center gap-3">
      <StatusText tone="error" role="alert">
        讀不到憑證和節點的種類。
      </StatusText>
      <Button variant="outline" size="toolbar" onClick={readAgain}>
        再試一次
      </Button>
    </div>
  );
}
