import { createContext, useContext } from 'react';
import type { WorkspaceServices } from './services';

export const WorkspaceServicesContext = createContext<WorkspaceServices | null>(null);

/** Null outside a shell, where a frame may be drawn by itself. */
export const useWorkspaceServices = (): WorkspaceServices | null => useContext(WorkspaceServicesContext);
