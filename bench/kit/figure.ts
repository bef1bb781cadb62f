/** One line of the bench. Each file of `bench/` exports, as its default, a function that returns these. */
export interface Figure {
  /** What was measured, in words. */
  name: string;
  value: number;
  unit: 'ms' | 'µs' | 'kB' | 'px' | 'messages' | 'rows' | 'nodes' | 'listeners';
  /**
   * Another figure of the same run to compare with. Times differ between machines and days, but their ratio does not.
   */
  against?: Figure;
  /** The largest ratio that is acceptable, or without `against` the largest value. */
  most?: number;
}

/** What the limit applies to, and whether it holds. */
export function judge({ value, against, most }: Figure): { judged: number; isWithin?: boolean } {
  const judged = against ? value / against.value : value;
  return { judged, isWithin: most === undefined ? undefined : judged <= most };
}

export function lineOf(figure: Figure): string {
  const { name, value, unit, against, most } = figure;
  const { judged, isWithin } = judge(figure);
  const measured = `${name.padEnd(52)} ${Math.round(value).toLocaleString('en').padStart(7)} ${unit}`;
  const ratio = against && `${judged.toFixed(2)} times ${against.name}`;
  const verdict = isWithin !== undefined && `(${isWithin ? 'within' : 'OVER'} the limit of ${most})`;
  return [measured, ratio, verdict].filter(Boolean).join('   ');
}

/** Runs the measurements in turn, round after round, so that a busy moment of the machine slows them all alike. */
export async function mediansOf<Name extends string>(
  measurements: Record<Name, () => Promise<number>>,
  rounds = 5,
): Promise<Record<Name, number>> {
  const runs = Object.entries<() => Promise<number>>(measurements).map(([name, measure]) => ({
    name,
    measure,
    values: [] as number[],
  }));
  for (let round = 0; round < rounds; round++) {
    for (const { measure, values } of runs) values.push(await measure());
  }
  const medians = runs.map(({ name, values }) => [name, values.toSorted((a, b) => a - b)[rounds >> 1]]);
  return Object.fromEntries(medians) as Record<Name, number>;
}
