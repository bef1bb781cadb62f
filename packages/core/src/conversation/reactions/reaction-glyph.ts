/** The icons for reactions that other clients stored as an emoji. */
const GLYPHS_OF_EMOJI = new Map([
  ['👍', 'thumb_up'],
  ['👎', 'thumb_down'],
  ['❤️', 'favorite'],
  ['✅', 'check_circle'],
  ['🎉', 'celebration'],
  ['👀', 'visibility'],
  ['😂', 'sentiment_very_satisfied'],
  ['🙏', 'volunteer_activism'],
  ['🔥', 'local_fire_department'],
]);

/**
 * The name of the icon for a stored reaction. The font shows any other text as plain characters, so an unknown one is
 * replaced.
 */
export function reactionGlyph(word: string): string {
  return GLYPHS_OF_EMOJI.get(word) ?? (/^[a-z0-9_]+$/.test(word) ? word : 'emoji_emotions');
}
