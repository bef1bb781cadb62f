const IDENTIFIER = String.raw`[\p{ID_Start}$_][\p{ID_Continue}$\u200c\u200d]*`;
const WHOLE_IDENTIFIER = new RegExp(`^${IDENTIFIER}$`, 'u');
const AFTER_DOT = new RegExp(String.raw`\$node\.(${IDENTIFIER})`, 'gu');

const QUOTED_FORMS = [
  { before: '$(', quote: "'", after: ')' },
  { before: '$(', quote: '"', after: ')' },
  { before: '$node[', quote: '"', after: ']' },
  { before: '$node[', quote: "'", after: ']' },
  { before: '$items(', quote: '"', after: '' },
];

/** Rewrites every form in which code names a node, such as `$('取資料')`. The name in plain words stays. */
export function renameNodeReferences(text: string, from: string, to: string): string {
  if (!/\$(\(|node[[.]|items\()/.test(text)) return text;

  let renamed = text;
  for (const { before, quote, after } of QUOTED_FORMS) {
    const naming = (name: string) => `${before}${quote}${name}${quote}${after}`;
    // A function, since "$&" and the like in a replacement text would not be taken as they are.
    const next = () => naming(inQuotes(to, quote));
    for (const spelling of new Set([inQuotes(from, quote), from]))
      renamed = renamed.replaceAll(naming(spelling), next);
  }
  const next = isIdentifier(to) ? `$node.${to}` : `$node["${inQuotes(to, '"')}"]`;
  return renamed.replace(AFTER_DOT, (whole, name: string) => (name === from ? next : whole));
}

/** Whether code may write the name after a dot. */
export const isIdentifier = (name: string): boolean => WHOLE_IDENTIFIER.test(name);

/**
 * As code writes the text between these quotes: one that holds the quote itself would end it too early. The first "}}"
 * would end the Expression around it.
 */
export const inQuotes = (text: string, quote: string): string =>
  text
    .replaceAll('\\', '\\\\')
    .replaceAll(quote, `\\${quote}`)
    .replaceAll('}}', String.raw`}\u007d`)
    .replaceAll('\n', String.raw`\n`)
    .replaceAll('\r', String.raw`\r`);
