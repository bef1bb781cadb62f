import { cellText } from '../cell-text';

/**
 * The value of a field after data was dropped on it. `text` is the text in its box. If `place` is null, the data is
 * added at the end.
 */
export const dropInto = (text: string, piece: string, place: number | null): string =>
  `=${withPiece(text, pieceAt(text, piece, place), place)}`;

/** The text that is inserted. Within the braces of an expression, it needs no braces of its own. */
export function pieceAt(text: string, piece: string, place: number | null): string {
  const before = text.slice(0, place ?? text.length);
  const isInBraces =
    before.lastIndexOf('{{') > before.lastIndexOf('}}') && text.includes('}}', before.length);
  return isInBraces ? withoutBraces(piece) : piece;
}

/** The value of a code field after data was dropped on it. Code reads data without braces. */
export function dropIntoCode(value: unknown, piece: string, place: number | null): string {
  const code = cellText(value);
  const isOwnLine = place === null && code !== '' && !code.endsWith('\n');
  return withPiece(isOwnLine ? `${code}\n` : code, withoutBraces(piece), place);
}

export const withoutBraces = (piece: string): string => /^\{\{\s*(.*?)\s*\}\}$/s.exec(piece)?.[1] ?? piece;

const withPiece = (text: string, piece: string, place: number | null) =>
  text.slice(0, place ?? text.length) + piece + text.slice(place ?? text.length);
