import * as v from 'valibot';
import { invalid } from '../kit/refusal';
import { openRoute, type Route } from '../kit/serve';
import type { Disturbances } from './disturbances';

/** It is never disturbed itself, so that a disturbance can always be ended. */
export const DISTURB_PATH = '/practice/disturb';

const disturbanceShape = v.strictObject({
  method: v.optional(v.string()),
  path: v.optional(v.string()),
  except: v.optional(v.string()),
  lateMs: v.optional(v.number()),
  answer: v.optional(v.strictObject({ status: v.optional(v.number()), body: v.optional(v.unknown()) })),
  cut: v.optional(v.boolean()),
  loseResponse: v.optional(v.boolean()),
  times: v.optional(v.number()),
});

/** Disturbs the site by hand, while somebody uses the program: a POST begins a disturbance, a DELETE ends them all. */
export function disturbRoutes({ disturb }: Disturbances): Route[] {
  const ends: (() => void)[] = [];
  return [
    openRoute('POST', DISTURB_PATH, ({ body }) => {
      const asked = v.safeParse(disturbanceShape, body);
      if (!asked.success) return invalid({ disturbance: asked.issues.map(({ message }) => message) });
      ends.push(disturb(asked.output));
    }),
    openRoute('DELETE', DISTURB_PATH, () => ends.splice(0).forEach((end) => end())),
  ];
}
