import type { ReactNode } from 'react';

const LETTER = String.raw`\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}`;
const RIGHT_TO_LEFT_WORD = new RegExp(String.raw`([${LETTER}][${LETTER}\u200C\u200D]*)`, 'u');

/**
 * Isolates each Hebrew or Arabic word. Otherwise, the browser draws what stands between two of them from right to left:
 * `cp A B` would be read as `cp B A`, and `A > B` as `B < A`.
 */
export const inWrittenOrder = (text: string): ReactNode =>
  text.split(RIGHT_TO_LEFT_WORD).map((part, at) => (at % 2 === 1 ? <bdi key={at}>{part}</bdi> : part));

/**
 * Indents what does not fit into a line. A line break ends a comment and begins the next command, so it must not look
 * like the end of the card's width.
 */
export const inWrittenLines = (text: string): ReactNode =>
  text.split(/(?<=\n)/).map((line, at) => (
    <span key={at} className="block pl-4 -indent-4">
      {inWrittenOrder(line)}
    </span>
  ));
