import { createBrowserRouter, type LoaderFunctionArgs, replace } from 'react-router';
import type { WorkspacePage } from '../services/services';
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

/** Converts the address that AI conversations had in earlier versions, because old links still use it. */
export function oldAiConversationAddress({ params }: Pick<LoaderFunctionArgs, 'params'>): Response {
  const { conversationId } = params;
  const conversations = '/ai-agent/conversation';
  return replace(conversationId ? `${conversations}/${encodeURIComponent(conversationId)}` : conversations);
}
