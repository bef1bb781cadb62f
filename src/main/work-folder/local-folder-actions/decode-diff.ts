import { textEncodingOf } from '../files/text-file';

/**
 * Decodes a diff. Git prints the lines of a file in the file's own encoding, after a header with the path in UTF-8. A
 * change can also convert a file from Big5 to UTF-8, so the old and the new lines are decoded separately.
 */
export function decodeDiff(bytes: Buffer, { isCut }: { isCut: boolean }): string {
  // If the diff was cut inside a character, that character is left out.
  const text = new TextDecoder().decode(bytes, { stream: isCut });
  if (!text.includes('\uFFFD')) return text;

  // In this string, each character is one byte.
  const lines = bytes.toString('latin1').split('\n');
  const bytesOf = (line: string) => Buffer.from(line, 'latin1');
  const encodingOf = (sign: string) => {
    const side = lines.filter(
      (line) => line.startsWith(' ') || (line.startsWith(sign) && !isHeaderLine(line)),
    );
    return textEncodingOf(bytesOf(side.join('\n'))) ?? 'utf-8';
  };
  const [before, after] = [encodingOf('-'), encodingOf('+')];
  return lines
    .map((line, index) => {
      const isFileLine = /^[ @+-]/.test(line) && !isHeaderLine(line);
      const encoding = !isFileLine ? 'utf-8' : line.startsWith('-') || line.startsWith('@') ? before : after;
      return new TextDecoder(encoding).decode(bytesOf(line), { stream: isCut && index === lines.length - 1 });
    })
    .join('\n');
}

const isHeaderLine = (line: string) => /^(---|[+]{3}) ("?[ab]\/|\/dev\/null)/.test(line);
