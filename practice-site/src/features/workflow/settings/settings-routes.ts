/*
 * Serves the settings of a single workflow, the settings of a project and the project's use of
 * runs in the current hour. Each route first settles whether the person may act, then checks the
 * values, and writes only when all of them pass. The limits of a project bound what its workflows
 * may choose, while the project's own limits are bounded by `HIGHEST_PROJECT_LIMITS`.
 */
import {
  HIGHEST_PROJECT_LIMITS,
  projectSettingsEndpoints,
} from '@velmora/core/workflow/settings/project-settings-endpoints';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { found, invalid, refusal } from '../../../kit/refusal';
import { serve } from '../../../kit/serve';
import type { Site } from '../../../kit/site';
import { isProjectMember } from '../../../shared/projects';
import { isTimeZone } from '../../scheduled-work/schedule';
import { errorWorkflowChoices, workflowRecordOf } from '../workflow-answers';
import { askedWorkflow } from '../workflow-kind';
import { limitOf, mayManageSettings, PROJECT_LIMITS, runsOfHour, savedSettingsOf } from './project-settings';

const MOST_LISTED = 5;

export const settingsRoutes = [
  serve(workflowEndpoints.saveSettings, ({ person, params, body }, site) => {
    const row = askedWorkflow(site, person.id, params.id, 'edit');
    const { timezone, error_workflow_id: errorId, run_timeout_seconds: seconds } = body;
    if (timezone !== undefined && !isTimeZone(timezone)) return refusal(422, '不認得這個時區。');
    // A stored choice that is no longer offered must not stop the person from saving other settings.
    const isOther = errorId !== undefined && errorId !== row.settings?.error_workflow_id;
    if (isOther && !errorWorkflowChoices(site, row).some(({ value }) => value === errorId))
      return refusal(422, '這個錯誤工作流沒有開放給這個工作流。');
    // A private workflow has no project, so the highest limit holds for it, as it does for a
    // project that set none.
    const limit = limitOf(site.tables, row.projectId, 'run_timeout_seconds');
    if (seconds !== undefined && !isWithin(seconds, limit))
      return refusal(422, `執行時間上限要在 1 到 ${limit} 秒之間。`);
    // The body becomes the whole of `settings`, so a key that is missing from it is removed. After
    // a save of only `run_timeout_seconds`, an earlier `timezone` is gone.
    const saved = site.tables.workflows.patch(row.id, { settings: body })!;
    return { data: workflowRecordOf(site, person.id, saved) };
  }),

  serve(projectSettingsEndpoints.read, ({ person, params }, site) => ({
    data: settingsOf(site, managedProject(site, person.id, params.id)),
  })),

  serve(projectSettingsEndpoints.save, ({ person, params, body }, site) => {
    const id = managedProject(site, person.id, params.id);
    for (const limit of PROJECT_LIMITS) {
      const [value, most] = [body[limit], HIGHEST_PROJECT_LIMITS[limit]];
      // Null is allowed and means that the project sets no limit of its own; `limitOf` then falls
      // back to the highest one. The first limit that is out of range ends the request, before
      // anything is stored.
      if (value !== null && !isWithin(value, most))
        return invalid({ [limit]: [`上限要在 1 到 ${most} 之間。`] });
    }
    const errorId = body.default_error_workflow_id;
    // Null clears the choice and needs no check. An unchanged choice passes as well, even if its
    // workflow has been deleted since.
    const isOther =
      errorId !== null && errorId !== savedSettingsOf(site.tables, id).default_error_workflow_id;
    if (isOther && !workflowsOf(site, id).some(({ value }) => value === errorId))
      return invalid({ default_error_workflow_id: ['這個專案沒有這個工作流。'] });
    // The id comes last, so that a body cannot direct the row to another project.
    site.tables.projectWorkflowSettings.put({ ...body, id });
    return { data: settingsOf(site, id) };
  }),

  serve(projectSettingsEndpoints.runUsage, ({ person, params }, site) => {
    const id = managedProject(site, person.id, params.id);
    // `runs` and `refused` cover the whole project, though the list of workflows is cut below. As
    // `projectId` is not null, the owner plays no part in the count.
    const { workflows, ...usage } = runsOfHour(site, { projectId: id, ownerId: person.id });
    const cap = limitOf(site.tables, id, 'runs_per_hour');
    return { data: { ...usage, cap, workflows: workflows.slice(0, MOST_LISTED) } };
  }),
];

/**
 * Membership is checked first: an outsider gets the answer for a project that does not exist, and
 * only a member learns that a right is lacking. Returns the id, so that callers can wrap it around
 * their parameter.
 */
function managedProject({ tables }: Site, personId: string, id: string): string {
  found(isProjectMember(tables, personId, id), '找不到這個專案。');
  if (!mayManageSettings(tables, personId, id)) throw refusal(403, '你沒有「管理自動化設定」的權限。');
  return id;
}

const settingsOf = (site: Site, projectId: string) => ({
  ...savedSettingsOf(site.tables, projectId),
  error_workflow_choices: workflowsOf(site, projectId),
});

const workflowsOf = ({ tables }: Site, projectId: string) =>
  tables.workflows.where({ projectId, deletedAt: null }).map(({ id, name }) => ({ value: id, label: name }));

/**
 * Both ends are included. With 600 as the most, 1 and 600 pass, while 0, 601 and 1.5 do not.
 */
const isWithin = (value: number, most: number) => Number.isInteger(value) && value >= 1 && value <= most;
