import { createContext } from 'react';
import type { AskPicker } from './editor-pick';

/** Hands a page's asset picker to every content editor under it. */
export const EditorAskPickerContext = createContext<AskPicker | null>(null);
