import { createBrowserRouter } from 'react-router';
import type { WorkspacePage } from '../services/services';
import { oldAiConversationAddress } from './old-ai-conversation-address';
import type { ShellOptions, WorkspaceAppList } from './shell-options';
import { WorkspaceShell } from './workspace-shell';

export type ShellRouter = ReturnType<typeof createBrowserRouter>;

/** The shell is shown at every address. Everything after the first part of the path belongs to the app. */
export function createShellRouter(
  page: WorkspacePage,
  apps: WorkspaceAppList,
  options: ShellOptions = {},
): ShellRouter {
  return createBrowserRouter([
    {
      path: '/',
      element: <WorkspaceShell page={page} apps={apps} options={options} />,
      hydrateFallbackElement: <NothingYet />,
      // These routes draw nothing, because the shell reads the address by itself.
      children: [
        {
          path: 'conversation/ai/:conversationId?',
          loader: oldAiConversationAddress,
          element: <></>,
        },
        { path: ':app/*', element: <></> },
      ],
    },
  ]);
}

const NothingYet = () => null;
