import { useQuery, useQueryClient } from '@tanstack/react-query';
import { readOf } from '@velmora/core/async/read';
import { PROJECT_SETTINGS_UNREAD } from '@velmora/core/workflow/settings/settings-words';
import {
  ownSettingsChanged,
  projectDraftOf,
  projectSettingsChanged,
} from '@velmora/core/workflow/settings/workflow-settings';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLateRefusal, type LateRefusalParts } from '../../form/use-late-refusal';
import { useHttpClient } from '../../http/http-client-context';
import { projectWorkflowSettingsQuery, runUsageQuery } from './project-settings-query';
import { createWorkflowSettingsForm } from './workflow-settings-form';

/** The state of the dialog 「工作流設定」. Use the id of the workflow as the React key of the dialog. */
export function useWorkflowSettingsForm(workflow: WorkflowRecord) {
  const http = useHttpClient();
  const queryClient = useQueryClient();
  const [form] = useState(() => createWorkflowSettingsForm({ http, queryClient, workflow }));
  const own = useStore(form.own);
  const project = useStore(form.project);
  const late: Omit<LateRefusalParts<{ saving: boolean; error: string }>, 'form'> = {
    isSending: ({ saving }) => saving,
    refusalOf: ({ error }) => error,
    nameOf: () => workflow.name,
    tell: (words) => pageUnsavedWork.offerTypedText('', words),
  };
  useLateRefusal({ ...late, form: form.own });
  useLateRefusal({ ...late, form: form.project });

  const projectQuery = useQuery(projectWorkflowSettingsQuery(http, workflow));
  const { data: read } = projectQuery;
  const { data: usage = null } = useQuery(
    runUsageQuery(http, workflow.project?.id ?? '', read !== undefined),
  );
  // Values that were not edited are taken from the workflow, which may be read again while the dialog is open.
  const draft = { ...workflow.settings, ...own.edits };
  return {
    own: { ...own, draft, changed: ownSettingsChanged(draft, workflow.settings) },
    /** Null until the settings were read, and for people who may not change them. */
    project: read
      ? {
          ...project,
          draft: projectDraftOf(read, project.edits),
          changed: projectSettingsChanged(read, project.edits),
        }
      : null,
    /** Tells whether reading the settings of the project has failed. */
    projectRead: readOf(projectQuery, () => PROJECT_SETTINGS_UNREAD),
    usage,
  };
}
