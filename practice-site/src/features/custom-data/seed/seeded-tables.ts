const idOf = (number: number) => `7ab1e000-0000-4000-8000-${String(number).padStart(12, '0')}`;

/** The tables of the seed `customData`, as 林怡君 sees them. All belong to 港邊書店. */
export const SEEDED_TABLES = {
  /** 書籍: hers. It has a field of every type. */
  books: idOf(1),
  /** 出版社: hers. Its books are the other side of a field of 書籍. */
  publishers: idOf(2),
  /** 活動: hers, with dates around today. */
  events: idOf(3),
  /** 進貨單: 吳思穎's. 林怡君 may only read it, and does not see 成本. */
  orders: idOf(4),
} as const;

export const SEEDED_VIEWS = {
  /** 全部書籍, a dataset. */
  allBooks: idOf(11),
  /** 選書, a board over the books. */
  picks: idOf(12),
  /** 活動行事曆. */
  calendar: idOf(13),
  /** 活動準備, a board over the events. */
  preparations: idOf(14),
  /** 進貨單, a dataset that 林怡君 may only read. */
  orders: idOf(15),
  /** 出版社, a dataset. */
  publishers: idOf(16),
} as const;

export const SEEDED_ROWS = {
  /** 潮間帶, in 書籍: every field is filled, and its body has a check list. */
  tidalZone: idOf(21),
  /** 燈塔管理員, in 書籍. Pinned, with a picture in its body. */
  lighthouse: idOf(22),
  /** 給孩子的地圖, in 書籍: 吳思穎's. */
  maps: idOf(23),
  /** 漁港的早晨, in 書籍: its body is long. */
  harbour: idOf(26),
  /** 環島慢車, in 書籍: a workflow made it, so the log of its body is empty. */
  byWorkflow: idOf(27),
  /** 舊版旅遊指南, in 書籍: archived. */
  archived: idOf(24),
  /** 重複登錄的書, in 書籍: in the 垃圾桶. */
  trashed: idOf(25),
} as const;
