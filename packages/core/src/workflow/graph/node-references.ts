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

/** Changes all references to a node in code, such as `$('取資料')`. The name in normal text is not changed. */
export function renameNodeReferences(text: string, from: string, to: string): string {
  if (!/\$(\(|node[[.]|items\()/.test(text)) return text;

  let renamed = text;
  for (const { before, quote, after } of QUOTED_FORMS) {
    const naming = (name: string) => `${before}${quote}${name}${quote}${after}`;
    // A function, because "$&" and similar texts have a special meaning in a replacement string.
    const next = () => naming(inQuotes(to, quote));
    for (const spelling of new Set([inQuotes(from, quote), from]))
      renamed = renamed.replaceAll(naming(spelling), next);
  }
  const next = isIdentifier(to) ? `$node.${to}` : `$node["${inQuotes(to, '"')}"]`;
  return renamed.replace(AFTER_DOT, (whole, name: string) => (name === from ? next : whole));
}

/** Whether the name can be written after a dot in code. */
export const isIdentifier = (name: string): boolean => WHOLE_IDENTIFIER.test(name);

/** Escapes a text for use between these quotation marks. "}}" is escaped too, because it would end the expression. */
export const inQuotes = (text: string, quote: string): string =>
  text
    .replaceAll('\\', '\\\\')
    .replaceAll(quote, `\\${quote}`)
    .replaceAll('}}', String.raw`}\u007d`)
    .replaceAll('\n', String.raw`\n`)
    .replaceAll('\r', String.raw`\r`);
