import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { isExpression } from '@velmora/core/workflow/node-form/expression/expression-value';
import { isRecord } from '@velmora/core/value/is-record';
import type { Sandbox, SandboxResult, SandboxScope, SandboxTask } from './create-sandbox';

type Piece = { text: string } | { code: string };

/** The first `}}` ends a piece of code, and `\{{` stands for two braces. */
export function piecesOf(body: string): Piece[] {
  const pieces: Piece[] = [];
  const matches = body.matchAll(/\\\{\{|\{\{(.*?)\}\}/gs);
  let at = 0;
  for (const { 0: whole, 1: code, index } of matches) {
    if (index > at) pieces.push({ text: body.slice(at, index) });
    pieces.push(code === undefined ? { text: '{{' } : { code });
    at = index + whole.length;
  }
  if (at < body.length || pieces.length === 0) pieces.push({ text: body.slice(at) });
  return pieces;
}

export type WorkedOut = { value: unknown } | { error: string };

const LIMIT_MS = 3000;

/**
 * Works out every Expression in each value, at any depth. Its `$json` is the item whose index is given with the value.
 * Everything else in the value stays as it is.
 */
export async function workOut(
  sandbox: Sandbox,
  scope: SandboxScope,
  given: readonly { value: unknown; item: number }[],
): Promise<WorkedOut[]> {
  const tasks: SandboxTask[] = [];
  const plans = given.map(({ value, item }) => planOf(value, item, tasks));
  const results = await sandbox.run(scope, tasks, LIMIT_MS);
  return plans.map((plan) => {
    try {
      return { value: plan(results) };
    } catch (error) {
      if (error instanceof ExpressionFailure) return { error: error.message };
      throw error;
    }
  });
}

class ExpressionFailure extends Error {}

type Plan = (results: readonly SandboxResult[]) => unknown;

function planOf(value: unknown, item: number, tasks: SandboxTask[]): Plan {
  if (isExpression(value)) return expressionPlan(value.slice(1), item, tasks);
  if (!isRecord(value)) return () => value;
  if (Array.isArray(value)) {
    const plans = value.map((inner: unknown) => planOf(inner, item, tasks));
    return (results) => plans.map((plan) => plan(results));
  }
  const plans = Object.entries(value).map(([key, inner]) => [key, planOf(inner, item, tasks)] as const);
  return (results) => Object.fromEntries(plans.map(([key, plan]) => [key, plan(results)]));
}

/** An Expression that is one piece of code gives its value as it is. Any other gives a text. */
function expressionPlan(body: string, item: number, tasks: SandboxTask[]): Plan {
  const pieces = piecesOf(body).map((piece) => {
    if ('text' in piece) return () => piece.text;
    const at = tasks.push({ item, code: `(${piece.code}\n)` }) - 1;
    return (results: readonly SandboxResult[]) => {
      const result = results[at]!;
      if ('error' in result) throw new ExpressionFailure(result.error);
      return result.value ?? null;
    };
  });
  if (pieces.length === 1) return pieces[0]!;
  return (results) => pieces.map((piece) => cellText(piece(results))).join('');
}
