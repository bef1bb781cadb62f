export const SEEDED_CREDENTIALS = {
  /** 出版社 API, of 港邊書店. It opens the publisher's stock list on this site. */
  publisher: '9c4d0000-0000-4000-8000-000000000001',
  /** 店長信箱, of 港邊書店. */
  mail: '9c4d0000-0000-4000-8000-000000000002',
  /** 我的信箱: 林怡君's own, for her private workflows. */
  ownMail: '9c4d0000-0000-4000-8000-000000000003',
  /** 林怡君's Google account. */
  google: '9c4d0000-0000-4000-8000-000000000004',
  /** The page of 港邊書店, which has a Brand. */
  page: '9c4d0000-0000-4000-8000-000000000005',
} as const;
