import { createStore, type StoreApi } from 'zustand/vanilla';

const LINES = {
  read: '讀取資料失敗，請再試一次。',
  // The site may have taken a save whose response was lost. The page shows what it holds by now.
  save: '儲存失敗，請檢查內容後再試一次。',
};

export interface ErrorLineState {
  /** Empty while there is nothing to say. */
  text: string;
  says: keyof typeof LINES | 'nothing';
}

/** The one line over the grid that tells of a failure. */
export interface ErrorLine {
  store: StoreApi<ErrorLineState>;
  readFailed(): void;
  /** `reason` is a line that says more than that the save failed. */
  saveFailed(reason?: string | null): void;
  /** Takes back what was said of a save. A save reads no rows, so a failed read stays. */
  saveSucceeded(): void;
  clear(): void;
}

export function createErrorLine(): ErrorLine {
  const store = createStore<ErrorLineState>(() => ({ text: '', says: 'nothing' }));
  const say = (says: keyof typeof LINES, text = LINES[says]) => store.setState({ text, says });
  const clear = () => store.setState({ text: '', says: 'nothing' });
  return {
    store,
    readFailed: () => say('read'),
    saveFailed: (reason) => say('save', reason ?? undefined),
    saveSucceeded() {
      if (store.getState().says === 'save') clear();
    },
    clear,
  };
}
