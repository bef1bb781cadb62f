/*
 * Holds the draft of one report and moves it through `editing`, `sending` and `done`. The setters
 * change only the draft, and `submit` passes its reason and note to the given `send`. An answer of
 * whatever kind ends in `done`, while a failure goes back to `editing` with the draft intact, so
 * the same report can be sent again.
 */
import { failedWords } from '@velmora/core/http/failure-lines';
import { REPORT_NOTE_LIMIT } from '@velmora/core/report/report-note';
import type { ReportReason } from '@velmora/core/report/report-reasons';
import type { ReportAnswer, ReportBody } from '@velmora/core/report/report-requests';
import { REPORT_WORDS } from '@velmora/core/report/report-words';
import { createStore, type StoreApi } from 'zustand/vanilla';

export type SendContentReport = (body: ReportBody) => Promise<ReportAnswer>;

export interface ContentReportState {
  draft: { reason: ReportReason | null; note: string };
  phase: 'editing' | 'sending' | 'done';
  /** The response of the site, or a message that the last request has failed. */
  words: string | null;
}

export interface ContentReport {
  store: StoreApi<ContentReportState>;
  setReason(reason: ReportReason): void;
  setNote(note: string): void;
  submit(): Promise<void>;
}

/** The state of a report, from its draft to the response. */
export function createContentReport(send: SendContentReport): ContentReport {
  const store = createStore<ContentReportState>(() => ({
    draft: { reason: null, note: '' },
    phase: 'editing',
    words: null,
  }));
  // Merges into the draft held at that moment, so setting the note keeps the reason.
  const change = (part: Partial<ContentReportState['draft']>) =>
    store.setState(({ draft }) => ({ draft: { ...draft, ...part } }));

  return {
    store,
    setReason: (reason) => change({ reason }),
    setNote: (note) => change({ note: note.slice(0, REPORT_NOTE_LIMIT) }),
    async submit() {
      const { draft, phase } = store.getState();
      if (draft.reason === null || phase !== 'editing') return;
      // Set before the first await, so that a second call in the same tick is turned away. The
      // words of an earlier failure stay until this request ends.
      store.setState({ phase: 'sending' });
      try {
        const { words } = await send({ reason: draft.reason, note: draft.note });
        store.setState({ phase: 'done', words });
      } catch (error) {
        store.setState({ phase: 'editing', words: failedWords(error, REPORT_WORDS.failed) });
      }
    },
  };
}
