export const SEEDED_MCP_SERVERS = {
  /** 林怡君's, in 中庭改造, with a token. 陳柏翰 may edit it and 吳思穎 may view it. */
  materials: '3c900001-0000-4000-8000-000000000001',
  /** 林怡君's private one, switched off. */
  weather: '3c900001-0000-4000-8000-000000000002',
  /** 吳思穎's, in 港邊書店, whose members may view it. */
  stock: '3c900001-0000-4000-8000-000000000003',
};
