import { errorMessage } from '../../http/failure-lines';

export const MISSING_INPUT = '請先輸入提示詞，或加入一張參考圖片';

export const imageMakeRefusalWords = (error: unknown): string =>
  errorMessage(
    error,
    '圖片沒有做出來，請再試一次',
    '連線中斷，不確定圖片做好了沒有。做好的圖片會在「資源」的暫存裡；再按一次可能會重做，並再扣一次點數。',
  );

/** A card shows these one after the other while its pictures are being generated. */
export const LOADING_MESSAGES = [
  '小幫手正在調色...',
  '正在構思畫面...',
  '正在描繪輪廓...',
  '正在鋪上光影...',
  '正在修飾細節...',
  '快要完成了...',
] as const;
