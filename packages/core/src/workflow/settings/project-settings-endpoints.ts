import * as v from 'valibot';
import { endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { WORKFLOW_API } from '../workflow-endpoints';
import { workflowChoicesShape } from '../workflow-record';

const ONE_PROJECT = `${WORKFLOW_API}/projects/:id` as const;

/** The highest limits that the site accepts. The lowest is always 1. */
export const HIGHEST_PROJECT_LIMITS = {
  runs_per_hour: 2000,
  concurrent_runs: 20,
  run_timeout_seconds: 24 * 60 * 60,
  node_turn_cap: 1000,
  keep_runs_days: 90,
};

/** Null if the highest limit applies. All are required, because a save replaces all. */
const limit = v.nullable(v.number());
const limitEntries: Record<keyof typeof HIGHEST_PROJECT_LIMITS, typeof limit> = {
  /** How many runs may start in one hour, in all workflows of the project. */
  runs_per_hour: limit,
  /** How many runs may run at the same time. */
  concurrent_runs: limit,
  /** The longest time of a run, in seconds. */
  run_timeout_seconds: limit,
  /** How many passes a node may have in one run. */
  node_turn_cap: limit,
  /** How many days a run is stored. */
  keep_runs_days: limit,
};

const savedShape = v.object({
  ...limitEntries,
  /** This workflow is started when another one fails that has no such setting of its own. */
  default_error_workflow_id: v.nullable(idAsText),
});
const settingsShape = v.object({
  data: v.object({ ...savedShape.entries, error_workflow_choices: workflowChoicesShape }),
});

/** The settings for all workflows of a project. Only for people with the permission 管理自動化設定. */
export const projectSettingsEndpoints = {
  read: endpoint({ method: 'GET', path: `${ONE_PROJECT}/settings`, answer: settingsShape }),
  save: endpoint({
    method: 'PUT',
    path: `${ONE_PROJECT}/settings`,
    body: savedShape,
    whenLost: 'again',
    answer: settingsShape,
  }),
  /** The number of runs in the current hour. */
  runUsage: endpoint({
    method: 'GET',
    path: `${ONE_PROJECT}/run-usage`,
    answer: v.object({
      data: v.object({
        runs: v.number(),
        cap: v.nullable(v.number()),
        /** How many runs could not start because of the limit. */
        refused: v.fallback(v.number(), 0),
        /** At most five workflows, those with the most runs first. */
        workflows: rowsOf(v.object({ id: idAsText, name: v.string(), runs: v.number() })),
      }),
    }),
  }),
};

export type ProjectWorkflowSettings = v.InferOutput<typeof settingsShape>['data'];
export type ProjectSettingsToSave = v.InferOutput<typeof savedShape>;
