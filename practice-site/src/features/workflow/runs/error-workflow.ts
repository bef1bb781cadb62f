/*
 * Hands a failed run over to another workflow, starting it at its error trigger with a summary of
 * the failure. A missing workflow, handler or trigger ends the call quietly.
 */
import type { Site } from '../../../kit/site';
import { ERROR_TRIGGER } from '../node-types/trigger-types';
import { savedSettingsOf } from '../settings/project-settings';
import { errorWorkflowChoices } from '../workflow-answers';
import type { WorkflowRunRow } from './run-rows';
import { entryOf, startByItself } from './start-by-itself';

/**
 * Starts the workflow that handles failures, after a run failed. If that workflow fails too, nothing more is started.
 */
export function startErrorWorkflow(site: Site, run: WorkflowRunRow): void {
  const { tables } = site;
  const workflow = tables.workflows.get(run.workflowId);
  if (!workflow || run.mode === 'node' || run.mode === 'error') return;
  const { projectId, settings } = workflow;
  // The workflow's own choice comes first, and the project's default counts only if that is null
  // or undefined.
  const wanted =
    settings?.error_workflow_id ??
    (projectId ? savedSettingsOf(tables, projectId).default_error_workflow_id : null);
  // A saved id that is no longer among the present choices starts nothing.
  if (!wanted || !errorWorkflowChoices(site, workflow).some(({ value }) => value === wanted)) return;

  const handler = tables.workflows.get(wanted)!;
  const entry = entryOf(handler, ERROR_TRIGGER);
  if (!entry) return;
  startByItself(site, handler, entry.name, 'error', {
    workflow: { id: workflow.id, name: workflow.name },
    execution: { id: run.id, error: run.error, mode: run.mode },
  });
}
