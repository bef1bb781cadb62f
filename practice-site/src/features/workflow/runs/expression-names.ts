/*
 * Builds the variables for Expressions and code, both inside a run and outside one, where values
 * that only a run can supply become `WHEN_IT_RUNS`.
 */
import { clockVariables, WHEN_IT_RUNS } from '@velmora/core/workflow/node-data/ancestor-groups';
import type { Site } from '../../../kit/site';
import { variablesOf } from '../../variables/feature';
import type { SandboxScope } from '../sandbox/create-sandbox';
import { RESUME_PATHS } from '../triggers/trigger-addresses';
import type { WorkflowRow } from '../workflow-rows';

/** The names that every Expression and all code can read. */
export function expressionNames(
  site: Site,
  { id, name, ownerId, projectId = null, settings }: WorkflowRow,
  run?: { id: string; mode: string; before: string; index: number },
): SandboxScope['variables'] {
  // Both resume addresses end in the run's id: run `r1` gets the site's address, the path, then
  // `/r1`.
  const addressOf = (path: string) => (run ? `${site.address}${path}/${run.id}` : WHEN_IT_RUNS);
  // The time comes from the site's clock, so it follows `site.now()`.
  return {
    ...clockVariables(new Date(site.now()), settings?.timezone),
    $workflow: { id, name },
    $vars: variablesOf(site, { ownerId, projectId }),
    $execution: {
      id: run?.id ?? WHEN_IT_RUNS,
      mode: run?.mode ?? WHEN_IT_RUNS,
      resumeUrl: addressOf(RESUME_PATHS.webhook),
      resumeFormUrl: addressOf(RESUME_PATHS.form),
    },
    $prevNode: { name: run?.before ?? WHEN_IT_RUNS },
    $runIndex: run?.index ?? 0,
  };
}
