export const SEEDED_SKILLS = {
  /** 林怡君's, in 中庭改造, with a history. 陳柏翰 may edit it, and the project's members, agents and workflows may view it. */
  quote: '5c111001-0000-4000-8000-000000000001',
  /** 林怡君's private one, with the same key as `quote`. */
  privateQuote: '5c111001-0000-4000-8000-000000000002',
  /** 陳柏翰's private one, shared as a template. */
  minutes: '5c111001-0000-4000-8000-000000000003',
};
