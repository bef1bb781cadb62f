import { createStore, type StoreApi } from 'zustand/vanilla';

const LINES = {
  read: '讀取資料失敗，請再試一次。',
  // After a lost response, the page first reads what the site has. So this is only shown if the change was not saved.
  save: '儲存失敗，請檢查內容後再試一次。',
};

export interface ErrorLineState {
  /** Empty if there is no error. */
  text: string;
  /** What has failed. */
  says: keyof typeof LINES | 'nothing';
}

/** The error message above the grid. */
export interface ErrorLine {
  store: StoreApi<ErrorLineState>;
  readFailed(): void;
  /** Removes the message of a failed read. */
  readSucceeded(): void;
  /** `reason` is shown if it explains the failure better than the general message. */
  saveFailed(reason?: string | null): void;
  /** Removes the message of a failed save. That of a failed read stays, because a save reads no rows. */
  saveSucceeded(): void;
  clear(): void;
}

export function createErrorLine(): ErrorLine {
  const store = createStore<ErrorLineState>(() => ({ text: '', says: 'nothing' }));
  const say = (says: keyof typeof LINES, text = LINES[says]) => store.setState({ text, says });
  const clear = () => store.setState({ text: '', says: 'nothing' });
  const clearIf = (says: keyof typeof LINES) => () => {
    if (store.getState().says === says) clear();
  };
  return {
    store,
    readFailed: () => say('read'),
    saveFailed: (reason) => say('save', reason ?? undefined),
    readSucceeded: clearIf('read'),
    saveSucceeded: clearIf('save'),
    clear,
  };
}
