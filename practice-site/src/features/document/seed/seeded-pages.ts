const idOf = (number: number) => `d0c00000-0000-4000-8000-${String(number).padStart(12, '0')}`;

/** The pages of the seed `document`, as 林怡君 sees them. */
export const SEEDED_PAGES = {
  /** 門市手冊: hers, in 港邊書店, whose members edit it. Every kind of block; Custom Link "handbook"; a favourite. */
  handbook: idOf(1),
  /** 開店與關店, its first child. It has three records in its history. */
  opening: idOf(2),
  /** 進貨與退書, its second child. */
  stock: idOf(3),
  /** 盤點, under 進貨與退書. */
  stocktaking: idOf(4),
  /** 退換貨規則, its third child. Locked. */
  returns: idOf(5),
  /** 薪資與排班, its fourth child. It has its own Grant List, which names nobody. */
  wages: idOf(6),
  /** 工地會議紀錄: 陳柏翰's, in 中庭改造, whose members edit it. */
  meeting: idOf(7),
  /** 本週進度摘要, under 工地會議紀錄. A workflow made it, so its body has no log of edits. */
  summary: idOf(8),
  /** 我的筆記, in her 私人. Two paragraphs. */
  notes: idOf(9),
  /** 想讀的書, under 我的筆記. */
  reading: idOf(10),
  /** 植栽養護筆記: in 陳柏翰's 私人, shared with her to edit. */
  plants: idOf(11),
  /** 請款須知: in 吳思穎's 私人, shared with her for reading only. */
  readOnly: idOf(12),
  /** 報價底稿: in 陳柏翰's 私人, shared with nobody. */
  forbidden: idOf(13),
  /** 去年的週年慶: hers, in 封存. */
  archived: idOf(14),
  /** 舊的值班表: hers, in 已刪除. */
  deleted: idOf(15),
} as const;
