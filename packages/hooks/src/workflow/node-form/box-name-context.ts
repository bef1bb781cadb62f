import { createContext } from 'react';

/**
 * The name of the field's box, under which its undo history outlives a change between a fixed value and an Expression.
 * It belongs to one field for as long as that is on the screen: by the field's key, two nodes would share a history.
 * Null outside a field.
 */
export const BoxNameContext = createContext<string | null>(null);
