/** In thousandths of a point. Both the charges and the price list use them. */
export const POINT_PRICES = {
  reply: 200,
  replyCharacter: 2,
  /** A reply costs more if the model reads more than `line` characters for it. */
  longPrompt: { line: 200_000, reply: 400 },
  priceLookup: 150,
  webSearch: 300,
  spokenCharacter: 1,
  recording: 60,
  clipSecond: 600,
  /** By the size of the picture. */
  picture: { '1K': 1479, '2K': 2218, '4K': 3640 },
} as const;

export function chargeOfReply({ prompt, completion }: { prompt: number; completion: number }): number {
  const { reply, replyCharacter, longPrompt } = POINT_PRICES;
  return (prompt > longPrompt.line ? longPrompt.reply : reply) + completion * replyCharacter;
}
