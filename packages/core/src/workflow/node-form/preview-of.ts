import { holdsExpression } from './expression/expression-value';

/** What a field shows under itself: a fixed value needs no second line that repeats it. */
export const previewOf = (value: unknown, workedOut: unknown): unknown =>
  holdsExpression(value) ? workedOut : undefined;
