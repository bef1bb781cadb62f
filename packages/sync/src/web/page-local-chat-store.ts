/*
 * Builds the page's chat store over the workspace store that its documents also use.
 */
import { createLocalChatStore } from '../local-chat-store/local-chat-reader';
import { pageLocalWorkspaceStore } from './page-local-workspace-store';

export const pageLocalChatStore = createLocalChatStore({ workspaceStore: pageLocalWorkspaceStore });
