import { isExpression } from './expression-value';

/** An expression that returns data unchanged. Used for data that is not a text. */
export function dataExpression(data: unknown): string {
  // The first "}}" ends an expression. When JSON is written on several lines, it can only occur within a text.
  // oxlint-disable-next-line velmora/indented-json -- one character for each level, and a graph has at most 500
  const spread = JSON.stringify(data, null, 1).replaceAll('}}', String.raw`}\u007d`);
  return `={{ ${spread.replace(/\n */g, ' ')} }}`;
}

/** The data in an expression from `dataExpression`. Undefined for any other value. */
export function dataIn(value: unknown): unknown {
  const [, written] = (isExpression(value) && /^=\{\{ (.*) \}\}$/s.exec(value)) || [];
  if (written === undefined) return undefined;
  try {
    return JSON.parse(written) as unknown;
  } catch {
    return undefined;
  }
}
