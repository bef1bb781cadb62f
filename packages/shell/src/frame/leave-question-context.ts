import type { LeaveQuestionSlot } from '@velmora/core/workspace/leave-question-slot';
import { createContext } from 'react';

/** Where the app on screen states its question, so that the shell asks it before a move. None outside a shell. */
export const LeaveQuestionContext = createContext<LeaveQuestionSlot | null>(null);
