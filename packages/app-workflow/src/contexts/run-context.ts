import type { WatchedRun } from '@velmora/hooks/workflow/run/use-watched-run';
import { createContext } from 'react';
import { useWithinApp } from './use-within-app';

export type WorkflowRunParts = Pick<WatchedRun, 'runState' | 'flows' | 'runList' | 'oldGraph' | 'remember'>;

export const WorkflowRunContext = createContext<WorkflowRunParts | null>(null);

/** The run that the app watches. Its parts stay the same for as long as the app is drawn. */
export const useWorkflowRun = (): WorkflowRunParts => useWithinApp(WorkflowRunContext);
