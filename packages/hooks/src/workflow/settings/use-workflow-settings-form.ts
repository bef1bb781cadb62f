import { useQuery, useQueryClient } from '@tanstack/react-query';
import {
  ownSettingsChanged,
  projectDraftOf,
  projectSettingsChanged,
} from '@velmora/core/workflow/settings/workflow-settings';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import { projectWorkflowSettingsQuery, runUsageQuery } from './project-settings-query';
import { createWorkflowSettingsForm } from './workflow-settings-form';

/** What 「工作流設定」 draws of a workflow. Key the dialog by the workflow's id. */
export function useWorkflowSettingsForm(workflow: WorkflowRecord) {
  const http = useHttpClient();
  const queryClient = useQueryClient();
  const [form] = useState(() => createWorkflowSettingsForm({ http, queryClient, workflow }));
  const own = useStore(form.own);
  const project = useStore(form.project);

  const { data: read } = useQuery(projectWorkflowSettingsQuery(http, workflow));
  const { data: usage = null } = useQuery(
    runUsageQuery(http, workflow.project?.id ?? '', read !== undefined),
  );
  // What was not edited follows the workflow, which may be read again while the dialog is open.
  const draft = { ...workflow.settings, ...own.edits };
  return {
    own: { ...own, draft, changed: ownSettingsChanged(draft, workflow.settings) },
    /** Null until it was read, and for a person who may not change it. */
    project: read
      ? {
          ...project,
          draft: projectDraftOf(read, project.edits),
          changed: projectSettingsChanged(read, project.edits),
        }
      : null,
    usage,
  };
}
