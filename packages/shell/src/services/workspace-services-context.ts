import { createContext, useContext } from 'react';
import type { WorkspaceServices } from './services';

export const WorkspaceServicesContext = createContext<WorkspaceServices | null>(null);

/** Returns null outside a shell, because some frames are also drawn without one. */
export const useWorkspaceServices = (): WorkspaceServices | null => useContext(WorkspaceServicesContext);
