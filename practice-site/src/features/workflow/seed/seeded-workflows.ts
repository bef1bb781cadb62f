const idOf = (number: number) => `3f10a000-0000-4000-8000-${String(number).padStart(12, '0')}`;

/** The workflows of the seed `workflow`, as 林怡君 sees them. */
export const SEEDED_WORKFLOWS = {
  /** 每日訂單整理: hers, in 港邊書店. Switched on. The seed `workflowRuns` adds runs that worked and one that failed. */
  orders: idOf(1),
  /** 新書上架: 陳柏翰's, in 中庭改造. 林怡君 may only look at it. */
  newBooks: idOf(2),
  /** 舊的電子報: hers, 私人. One node has a type that the site does not list. */
  newsletter: idOf(3),
  /** 客訴分流: hers, 私人. Written by hand, with keys that no program of ours knows. */
  byHand: idOf(4),
} as const;
