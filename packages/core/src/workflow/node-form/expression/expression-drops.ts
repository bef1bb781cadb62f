import { cellText } from '../cell-text';

/**
 * The value of a field after a piece of data was dropped on it. `text` is what its box shows. Without a place, the piece
 * goes to the end.
 */
export const dropInto = (text: string, piece: string, place: number | null): string =>
  `=${withPiece(text, pieceAt(text, piece, place), place)}`;

/** The piece as it lands in a field's text: between the braces of an Expression, it needs none of its own. */
export function pieceAt(text: string, piece: string, place: number | null): string {
  const before = text.slice(0, place ?? text.length);
  const isInBraces =
    before.lastIndexOf('{{') > before.lastIndexOf('}}') && text.includes('}}', before.length);
  return isInBraces ? withoutBraces(piece) : piece;
}

/** The same for code, which names data without the braces of an Expression. */
export function dropIntoCode(value: unknown, piece: string, place: number | null): string {
  const code = cellText(value);
  const isOwnLine = place === null && code !== '' && !code.endsWith('\n');
  return withPiece(isOwnLine ? `${code}\n` : code, withoutBraces(piece), place);
}

export const withoutBraces = (piece: string): string => /^\{\{\s*(.*?)\s*\}\}$/s.exec(piece)?.[1] ?? piece;

const withPiece = (text: string, piece: string, place: number | null) =>
  text.slice(0, place ?? text.length) + piece + text.slice(place ?? text.length);
