import {
  HIGHEST_PROJECT_LIMITS,
  type ProjectSettingsToSave,
} from '@velmora/core/workflow/settings/project-settings-endpoints';
import type { SiteTables } from '../../../kit/feature';
import type { Site } from '../../../kit/site';
import type { Belonging } from '../../../shared/permission/grantees';
import { holdsCapability } from '../../../shared/projects';

export type ProjectLimit = keyof typeof HIGHEST_PROJECT_LIMITS;
export const PROJECT_LIMITS = Object.keys(HIGHEST_PROJECT_LIMITS) as ProjectLimit[];

export interface ProjectWorkflowSettingsRow extends ProjectSettingsToSave {
  /** The project's id. */
  id: string;
}

/** A run that could not start, because its project had used up its runs of that hour. */
export interface RefusedRunRow {
  id: string;
  projectId: string;
  at: string;
}

export const mayManageSettings = (tables: SiteTables, personId: string, projectId: string): boolean =>
  holdsCapability(tables, personId, projectId, 'automation');

export const savedSettingsOf = (
  { projectWorkflowSettings }: SiteTables,
  projectId: string,
): ProjectSettingsToSave => {
  const { id: _id, ...saved } = projectWorkflowSettings.get(projectId) ?? {
    id: projectId,
    runs_per_hour: null,
    concurrent_runs: null,
    run_timeout_seconds: null,
    node_turn_cap: null,
    keep_runs_days: null,
    default_error_workflow_id: null,
  };
  return saved;
};

/** The limit that holds for the workflows of a project, or for private ones. */
export const limitOf = (
  tables: SiteTables,
  projectId: string | null | undefined,
  limit: ProjectLimit,
): number => (projectId ? savedSettingsOf(tables, projectId)[limit] : null) ?? HIGHEST_PROJECT_LIMITS[limit];

/** Counts the runs that began in this hour: those of a project, or of the owner's private workflows. */
export function runsOfHour({ tables, now }: Site, { projectId, ownerId }: Belonging) {
  const began = new Date(now());
  began.setUTCMinutes(0, 0, 0);
  const isOfHour = (time: string) => Date.parse(time) >= began.getTime();
  const inHour = tables.workflowRuns.all().filter(({ createdAt }) => isOfHour(createdAt));
  const workflows = tables.workflows
    .all()
    .filter((row) => (row.projectId ?? null) === projectId && (projectId !== null || row.ownerId === ownerId))
    .map(({ id, name }) => ({ id, name, runs: inHour.filter(({ workflowId }) => workflowId === id).length }))
    .filter(({ runs }) => runs > 0)
    .sort((one, other) => other.runs - one.runs);
  return {
    runs: workflows.reduce((sum, { runs }) => sum + runs, 0),
    refused: tables.refusedRuns.all().filter((row) => row.projectId === projectId && isOfHour(row.at)).length,
    workflows,
  };
}
