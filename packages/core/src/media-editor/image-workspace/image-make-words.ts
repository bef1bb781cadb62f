import { errorMessage } from '../../http/failure-lines';
import { failureOf, mayHaveBeenDone } from '../../http/request-failures';

export const MISSING_INPUT = '請先輸入提示詞，或加入一張參考圖片';
const MAKE_FAILED = '圖片沒有做出來，請再試一次';
const MAKE_UNSURE = '連線中斷，不確定圖片做好了沒有。再按一次會接著拿同一批圖片，不會重複扣點。';

export const pictureUnreadWords = (name: string) => `無法讀取圖片「${name}」，請移除它再試一次`;

/** The site's own words where it gave any that are meant for a person. */
export function imageMakeRefusalWords(error: unknown): string {
  if (mayHaveBeenDone(error)) return MAKE_UNSURE;
  return failureOf(error)!.status < 500 ? errorMessage(error, MAKE_FAILED) : MAKE_FAILED;
}

/** The words that a card shows in turn while its pictures are made. */
export const LOADING_MESSAGES = [
  '小幫手正在調色...',
  '正在構思畫面...',
  '正在描繪輪廓...',
  '正在鋪上光影...',
  '正在修飾細節...',
  '快要完成了...',
] as const;
