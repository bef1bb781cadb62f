import { createContext, useContext } from 'react';
import { INERT_DRAG, type FieldDragStore } from './field-drag';

/** Provided by the window of a node, for its data panes and its fields. */
export const FieldDragContext = createContext<FieldDragStore>(INERT_DRAG);

export const useFieldDrag = (): FieldDragStore => useContext(FieldDragContext);
