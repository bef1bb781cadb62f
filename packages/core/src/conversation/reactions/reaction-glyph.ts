/** Reactions that other clients stored as an emoji. */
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

/** The Material Icons ligature that draws a stored reaction. Any other text would be drawn as it stands. */
export function reactionGlyph(word: string): string {
  return GLYPHS_OF_EMOJI.get(word) ?? (/^[a-z0-9_]+$/.test(word) ? word : 'emoji_emotions');
}
