import { failedRead, READING } from '@velmora/core/async/read';
import type { TransferReads } from '@velmora/hooks/workflow/transfer/use-transfer-reads';
import { StatusText } from '@velmora/ui/form/status-text';
import { NotRead } from '@velmora/ui/status/not-read';

/** Shown in a dialog until the credentials and node types are read. */
export const TransferWait = ({ hasFailed, readAgain }: Pick<TransferReads, 'hasFailed' | 'readAgain'>) => (
  <NotRead
    read={hasFailed ? failedRead('讀不到憑證和節點的種類。', readAgain) : READING}
    reading={<StatusText role="status">載入中…</StatusText>}
  />
);
