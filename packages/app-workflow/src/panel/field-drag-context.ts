import { createContext, useContext } from 'react';
import { INERT_DRAG, type FieldDragStore } from './field-drag';

/** The window of a node provides its drag to its data panes and its fields. */
export const FieldDragContext = createContext<FieldDragStore>(INERT_DRAG);

export const useFieldDrag = (): FieldDragStore => useContext(FieldDragContext);
