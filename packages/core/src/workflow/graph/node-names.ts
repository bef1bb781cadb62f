import type { WorkflowGraph } from './workflow-graph';

/** The wanted name, or if it is used already, one with a number: 取資料, 取資料 2, 取資料 3. */
export function uniqueName(wanted: string, taken: Iterable<string>): string {
  const names = new Set(taken);
  if (!names.has(wanted)) return wanted;

  const [, base = wanted, counted = '1'] = /^(.*\S) (\d{1,9})$/s.exec(wanted) ?? [];
  let count = Number(counted) + 1;
  while (names.has(`${base} ${count}`)) count += 1;
  return `${base} ${count}`;
}

/** The name that a node gets when a person renames it from `from` to `to`. */
export function settledName({ nodes }: WorkflowGraph, from: string, to: string): string {
  const wanted = to.trim();
  const others = nodes.filter(({ name }) => name !== from).map(({ name }) => name);
  if (to === from || wanted === '' || others.length === nodes.length) return from;
  return wanted === from ? from : uniqueName(wanted, others);
}
