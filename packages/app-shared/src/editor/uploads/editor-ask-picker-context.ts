import { createContext } from 'react';
import type { AskPicker } from './editor-pick';

/** Provides a page's asset picker to all its editors. */
export const EditorAskPickerContext = createContext<AskPicker | null>(null);
