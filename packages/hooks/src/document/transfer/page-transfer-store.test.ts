/*
 * Runs one import per table row through a real store whose page parts are stubs. The defaults
 * describe a page that accepts the import, and each row replaces one part or the text, so the
 * reason shown can only come from that change.
 */
import {
  IMPORT_BAD_JSON,
  IMPORT_FAILED,
  ImportNotSentError,
} from '@velmora/core/document/transfer/import-rules';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createPageTransferStore, type PageTransferStoreParts } from './page-transfer-store';

const failing = (error: Error) => () => Promise.reject(error);

// `insertJson` passes an `ImportNotSentError` on to the outer catch, which gives the general
// failure. A `RangeError` from the same call is blamed on the content. `42` parses without an
// error but is refused before `insertAtEnd`.
test.each<[string, Partial<PageTransferStoreParts> & { text?: string }, string]>([
  ['a reader', { canEdit: () => false }, '你只有檢視權限，無法匯入。'],
  ['a locked page', { isLocked: () => true }, '頁面已鎖定，無法匯入。'],
  ['a device offline', { online: () => false }, '目前離線，無法匯入。'],
  ['a page opened offline', { openedOffline: () => true }, '目前離線，無法匯入。'],
  ['a page that closes first', { switchToEdit: failing(new Error()) }, IMPORT_FAILED],
  ['a body without an editor', { insertAtEnd: failing(new ImportNotSentError()) }, IMPORT_FAILED],
  ['content that the body cannot contain', { insertAtEnd: failing(new RangeError()) }, IMPORT_BAD_JSON],
  ['a text that is no JSON', { text: '# 標題' }, IMPORT_BAD_JSON],
  ['JSON that is no content', { text: '42' }, IMPORT_BAD_JSON],
])(
  'a failed import adds nothing and shows the reason: %s',
  async (_name, { text = '{"type":"paragraph"}', ...own }, words) => {
    const logged = vi.spyOn(console, 'warn').mockImplementation(() => {});
    onTestFinished(() => logged.mockRestore());
    const steps: string[] = [];
    const store = createPageTransferStore({
      canEdit: () => true,
      isLocked: () => false,
      online: () => true,
      openedOffline: () => false,
      flash: (said) => steps.push(said),
      closeDialog: () => steps.push('close'),
      switchToEdit: async () => {},
      insertAtEnd: () => void steps.push('insert'),
      ...own,
    });
    await store.getState().importText({ format: 'json', text });
    // The dialog closes before the checks run, so `close` comes first even for a refusal.
    expect(steps).toEqual(['close', words]);
  },
);
