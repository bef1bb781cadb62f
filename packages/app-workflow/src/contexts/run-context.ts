import type { WatchedRun } from '@velmora/hooks/workflow/run/use-watched-run';
import { createContext } from 'react';
import { useWithinApp } from './use-within-app';

export type WorkflowRunParts = Pick<WatchedRun, 'runState' | 'flows' | 'runList' | 'oldGraph' | 'remember'>;

export const WorkflowRunContext = createContext<WorkflowRunParts | null>(null);

/** The run that is displayed in the app. The object stays the same while the app is mounted. */
export const useWorkflowRun = (): WorkflowRunParts => useWithinApp(WorkflowRunContext);
