import { isExpression } from './expression-value';

/** An Expression that gives data as it is, where its text alone would give a text. */
export function dataExpression(data: unknown): string {
  // The first "}}" ends an Expression. Spread over lines, only texts can still hold one.
  const spread = JSON.stringify(data, null, 1).replaceAll('}}', String.raw`}\u007d`);
  return `={{ ${spread.replace(/\n */g, ' ')} }}`;
}

/** The data that such an Expression gives. Undefined for every other value. */
export function dataIn(value: unknown): unknown {
  const [, written] = (isExpression(value) && /^=\{\{ (.*) \}\}$/s.exec(value)) || [];
  if (written === undefined) return undefined;
  try {
    return JSON.parse(written) as unknown;
  } catch {
    return undefined;
  }
}
