/*
 * Builds the lines for an item of the price list: the usual prices, those above a length limit,
 * those per picture and a note, without the ones that are empty.
 */
import { pointsText } from '../../list-table/cell-text';
import type { PricePart, PriceRow } from './usage-requests';

export const PRICE_LIST_TITLE = '價格表';
export const PRICE_LIST_LOAD_FAILED = '價格表載入失敗，請重新整理再試一次。';

const priced = (name: string, points: number) => `${name} ${pointsText(points)} 點`;

const partsText = (parts: readonly PricePart[]): string =>
  parts.map(({ label, points }) => priced(label, points)).join('・');

/** The lines under the name of an item in the price list. */
export function priceLines({ parts, higher, per_picture: pictures, note }: PriceRow): string[] {
  // An empty list joins to '', so the picture line is dropped.
  const sizes = pictures.map(({ quality, points }) => priced(quality, points)).join('・');
  return [
    partsText(parts),
    higher ? `提問超過 ${higher.line.toLocaleString('en-US')} tokens 時：${partsText(higher.parts)}` : '',
    sizes && `一張圖片約：${sizes}`,
    note ?? '',
  ].filter(Boolean);
}
