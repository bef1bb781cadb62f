/** The ids of the projects that every site has. 林怡君 (`lin`) owns both. */
export const SEEDED_PROJECTS = {
  /** 中庭改造 */
  atrium: 'a7a10000-0000-4000-8000-000000000001',
  /** 港邊書店 */
  harbour: 'a7a10000-0000-4000-8000-000000000002',
} as const;
