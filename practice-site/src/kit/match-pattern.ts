/** Matches a path or a channel's name with a pattern in which `:name` stands for one part. */
export function matchPattern(
  pattern: string,
  text: string,
  separator: string,
): Record<string, string> | null {
  const wanted = pattern.split(separator);
  const given = text.split(separator);
  if (wanted.length !== given.length) return null;
  const params: Record<string, string> = {};
  for (const [index, part] of wanted.entries()) {
    if (part.startsWith(':')) params[part.slice(1)] = given[index]!;
    else if (part !== given[index]) return null;
  }
  return params;
}
