import type { IconName } from '../look/icons';

/** The mode 檢視 or 編輯. */
export type PageMode = 'view' | 'edit';

export interface ModeToggleLabel {
  text: string;
  tooltip: string;
  icon: IconName;
}

/** The switch is disabled for people who may not edit, and on an archived or locked page. Its label then tells why. */
export function modeToggleLabel(facts: {
  archived: boolean;
  locked: boolean;
  canEdit: boolean;
  mode: PageMode;
}): ModeToggleLabel {
  if (facts.archived) return { text: '已封存', tooltip: '頁面已封存，還原後才能編輯', icon: 'archive' };
  if (facts.locked) return { text: '已鎖定', tooltip: '頁面已鎖定', icon: 'lock' };
  if (!facts.canEdit) return { text: '僅檢視', tooltip: '你只有檢視權限', icon: 'eye' };
  return facts.mode === 'view'
    ? { text: '切換編輯模式', tooltip: '切換編輯模式 (Ctrl+Shift+E)', icon: 'pencil' }
    : { text: '切換檢視模式', tooltip: '切換檢視模式 (Ctrl+Shift+E)', icon: 'eye' };
}
