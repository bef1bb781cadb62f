/** The keys of the Side Panel's parts, in their default order. Devices store them, so a key never changes. */
export const SIDE_PANEL_PART = {
  /** Stands in for the next four while they cannot be drawn. */
  taskPanel: 'task-panel',
  goals: 'goals',
  progress: 'progress',
  outputs: 'outputs',
  context: 'context',
  workFolder: 'work-folder',
  browserComputer: 'browser-computer',
  changes: 'changes',
  /** The Coding App's 指令, under the key of the part that it replaced. */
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
