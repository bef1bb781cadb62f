/*
 * Hands the page's data down the tree. The hook throws where no provider is above, so callers need
 * no null check.
 */
import { createContext, useContext } from 'react';
import type { WorkspacePage } from './services';

export const WorkspacePageContext = createContext<WorkspacePage | null>(null);

export function useWorkspacePage(): WorkspacePage {
  const page = useContext(WorkspacePageContext);
  if (!page) throw new Error('useWorkspacePage() needs a WorkspacePageContext above it.');
  return page;
}
