/*
 * Writes each outcome of drawing the agent's cursor, whether it was drawn or why not, as one line
 * of JSON to Node's debug output.
 */
import { debuglog } from 'node:util';
import type { DrawnArrow } from './cursor-arrow';

export type RedrawCause = 'new_document' | 'takeover';

export type CursorLogLine =
  | ({ drawn: true; after?: RedrawCause } & DrawnArrow)
  | { drawn: false; reason: 'stepped_aside' }
  | { drawn: false; reason: 'failed'; message: string };

const debug = debuglog('velmora-cursor');

/** Silent unless the program runs with NODE_DEBUG=velmora-cursor. */
export const writeCursorLog = (line: CursorLogLine) => debug('%j', line);
