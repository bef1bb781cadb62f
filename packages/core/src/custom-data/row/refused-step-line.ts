import { messageForPerson } from '../../http/failure-lines';
import { failureOf } from '../../http/request-failures';

/**
 * The error message for an action on a row, such as 封存. Without a response, nobody knows whether it was carried out.
 */
export function refusedStepLine(error: unknown): string {
  const words = failureOf(error)?.status === 403 ? '你沒有權限這麼做。' : '沒有完成這個動作，請再試一次。';
  return messageForPerson(error, words, '連線中斷，不確定這個動作有沒有完成。');
}
