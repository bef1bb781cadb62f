import { readFailureLine } from '../../http/failure-lines';
import { failureOf } from '../../http/request-failures';

/** Why a step on a row, such as 封存, was not taken. Without an answer nobody can say whether it was. */
export function refusedStepLine(error: unknown): string {
  const words = failureOf(error)?.status === 403 ? '你沒有權限這麼做。' : '沒有完成這個動作，請再試一次。';
  return readFailureLine(error, words, '連線中斷，不確定這個動作有沒有完成。');
}
