/*
 * Builds the page's document store over the workspace store that its chats also use.
 */
import { createLocalDocumentStore } from '../document/local-document-store';
import { pageLocalWorkspaceStore } from './page-local-workspace-store';

export const pageLocalDocumentStore = createLocalDocumentStore({ workspaceStore: pageLocalWorkspaceStore });
