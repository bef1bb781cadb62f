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
  const next = WHOLE_IDENTIFIER.test(to) ? `$node.${to}` : `$node["${inQuotes(to, '"')}"]`;
  return renamed.replace(AFTER_DOT, (whole, name: string) => (name === from ? next : whole));
}

/** As code writes the name between these quotes: one that holds the quote itself would end the text too early. */
const inQuotes = (name: string, quote: string) =>
  name.replaceAll('\\', '\\\\').replaceAll(quote, `\\${quote}`);
