import { openRoute } from '../../kit/serve';
import { refusal } from '../../kit/refusal';

export const SHOP_PATH = '/shop/api';

const STOCK = [
  { isbn: '9789860000011', 書名: '潮間帶', 庫存: 12, 進價: 252 },
  { isbn: '9789860000028', 書名: '燈塔管理員', 庫存: 0, 進價: 216 },
  { isbn: '9789860000035', 書名: '環島慢車', 庫存: 40, 進價: 198 },
];

/** A publisher's list, for workflows to ask. The seeded credential 出版社 API opens it. */
export const shopRoutes = [
  openRoute('GET', `${SHOP_PATH}/books`, ({ headers }) =>
    headers['x-shop-key'] === 'practice-shop-key'
      ? { data: STOCK }
      : refusal(401, '請在標頭 X-Shop-Key 附上金鑰。'),
  ),
];
