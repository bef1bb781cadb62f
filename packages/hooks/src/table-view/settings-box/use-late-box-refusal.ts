import { useLateRefusal } from '../../form/use-late-refusal';
import type { BoxSave } from './box-save';

/** Reports why a save was refused if its dialog was already closed. `name` is that of the table or the view. */
export const useLateBoxRefusal = (save: BoxSave, name: string, tell: (words: string) => void): void =>
  useLateRefusal({
    form: save,
    isSending: ({ saving }) => saving,
    refusalOf: ({ sendError }) => sendError,
    nameOf: () => name,
    tell,
  });
