/**
 * The keys of the sections of the Side Panel, in their default order. They are stored on devices, so a key never
 * changes.
 */
export const SIDE_PANEL_PART = {
  /** Replaces the next four sections while they cannot be shown. */
  taskPanel: 'task-panel',
  goals: 'goals',
  progress: 'progress',
  outputs: 'outputs',
  context: 'context',
  environment: 'work-folder',
  browserComputer: 'browser-computer',
  changes: 'changes',
  /** The section 指令 of the Coding App. It has the key of an older section that it replaced. */
  backgroundCommands: 'background-commands',
  files: 'files',
  scheduledWork: 'scheduled-work',
  earlierSummary: 'earlier-summary',
  pointUsage: 'point-usage',
  conversationExport: 'conversation-export',
} as const;

export type SidePanelPartKey = (typeof SIDE_PANEL_PART)[keyof typeof SIDE_PANEL_PART];

export const sidePanelOrderKey = (personId: string) => `ai:u${personId}:sidePanelOrder`;

export const sidePanelFoldKey = (personId: string, partKey: SidePanelPartKey) =>
  `ai:u${personId}:sidePanel:${partKey}Collapsed`;
