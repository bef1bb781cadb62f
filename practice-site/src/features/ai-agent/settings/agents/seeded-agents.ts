export const SEEDED_CUSTOM_AGENTS = {
  /** 林怡君's, in 中庭改造, with a history. 陳柏翰 may edit it and 吳思穎 may view it. */
  quotes: 'ca900001-0000-4000-8000-000000000001',
  /** 林怡君's private one, made from `reports` and changed since. The chat does not offer it. */
  weekly: 'ca900001-0000-4000-8000-000000000002',
  /** 陳柏翰's private one, shared as a template. */
  reports: 'ca900001-0000-4000-8000-000000000003',
  /** 吳思穎's, in 港邊書店, whose members may view it. Shared as a template. */
  books: 'ca900001-0000-4000-8000-000000000004',
};
