import { CalendarLoading } from '@velmora/app-calendar/frame/calendar-loading';
import { BoardLoading } from '@velmora/app-board/frame/board-loading';
import { DatasetLoading } from '@velmora/app-dataset/frame/dataset-loading';
import { MediaEditorLoading } from '@velmora/app-media-editor/frame/media-editor-loading';
import { WorkflowLoading } from '@velmora/app-workflow/frame/workflow-loading';
import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import type { WorkspaceAppEntry } from '@velmora/shell/services/services';

/** Every app of the workspace, each loaded when it is first opened. */
export const DESKTOP_WORKSPACE_APPS: Record<WorkspaceAppName, WorkspaceAppEntry> = {
  'ai-agent': {
    title: 'AI Agent',
    load: () => import('@velmora/app-ai-agent/ai-agent-app'),
    waitsForChatConfig: true,
  },
  conversation: {
    title: 'Conversation',
    load: () => import('@velmora/app-conversation/conversation-app'),
    waitsForChatConfig: true,
  },
  document: { title: 'Documents', load: () => import('@velmora/app-document/document-app') },
  'media-editor': {
    title: 'Media Editor',
    load: () => import('@velmora/app-media-editor/media-editor-app'),
    placeholder: MediaEditorLoading,
  },
  workflow: {
    title: 'Workflow',
    load: () => import('@velmora/app-workflow/workflow-app'),
    placeholder: WorkflowLoading,
  },
  board: {
    title: 'Board',
    load: () => import('@velmora/app-board/board-app'),
    placeholder: BoardLoading,
  },
  dataset: {
    title: 'Dataset',
    load: () => import('@velmora/app-dataset/dataset-app'),
    placeholder: DatasetLoading,
  },
  calendar: {
    title: 'Calendar',
    load: () => import('@velmora/app-calendar/calendar-app'),
    placeholder: CalendarLoading,
  },
  coding: {
    title: 'Coding',
    load: () => import('@velmora/app-coding/coding-app'),
    waitsForChatConfig: true,
  },
  settings: { title: 'Settings', load: () => import('./desktop-settings-app') },
};

/** The first parts of the paths that the program can open. */
export const DESKTOP_OFFERED_APPS = Object.keys(DESKTOP_WORKSPACE_APPS);
