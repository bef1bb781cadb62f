/*
 * Hands down the store of the open workflow; `useEditorStore` throws where no provider has set
 * one.
 */
import type { EditorStore } from '@velmora/hooks/workflow/editor-store';
import { createContext } from 'react';
import { useWithinApp } from './use-within-app';

export const WorkflowEditorContext = createContext<EditorStore | null>(null);

/** The open workflow. */
export const useEditorStore = (): EditorStore => useWithinApp(WorkflowEditorContext);
