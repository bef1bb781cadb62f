import { useState } from 'react';
import { useStore } from 'zustand';
import { useEditorStore } from '../../contexts/editor-context';

/** The name by which the site is asked about a node. It does not know a new name before that was saved. */
export function useNameOnSite(name: string): string {
  const isSaving = useStore(useEditorStore(), (state) => state.saving);
  const [known, setKnown] = useState(name);
  if (!isSaving && known !== name) setKnown(name);
  return known;
}
