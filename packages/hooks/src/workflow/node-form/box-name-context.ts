import { createContext } from 'react';

/**
 * The key under which the undo history of a field's input is kept when the field switches between a fixed value and an
 * Expression. It is unique for each field on the screen. The parameter name would not be, because two nodes may have
 * the same one. Null outside a field.
 */
export const BoxNameContext = createContext<string | null>(null);
