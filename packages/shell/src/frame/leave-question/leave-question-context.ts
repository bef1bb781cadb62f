import type { LeaveQuestionSlot } from '@velmora/core/workspace/leave-question-slot';
import { createContext } from 'react';

/**
 * Where the app on screen puts the question that the shell asks before a move, if unsaved work would be lost. Null
 * outside a shell.
 */
export const LeaveQuestionContext = createContext<LeaveQuestionSlot | null>(null);
