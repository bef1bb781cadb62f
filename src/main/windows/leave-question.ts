import type { MessageBoxOptions } from '../desktop-shell/desktop-shell';

const LEAVE = 0;
const STAY = 1;

/** The question before a page with unsaved changes is closed. The changes are only lost if the person confirms. */
export const LEAVE_QUESTION: MessageBoxOptions = {
  type: 'question',
  title: '要離開嗎？',
  message: '要離開嗎？',
  detail: '你做的變更可能不會儲存。',
  buttons: ['離開', '取消'],
  defaultId: STAY,
  cancelId: STAY,
  noLink: true,
};

export const leavesOn = (response: number) => response === LEAVE;
