import { MOST_CHILDREN, type SchemaField } from './schema';

export interface FoundSchema {
  /** Null if nothing was found. */
  schema: SchemaField | null;
  /** Whether the data is too large to have been searched to its end. */
  cut: boolean;
}

const MOST_SEARCHED = 50_000;

/** Narrows a schema to what the words are found in. Without any words it stays whole. */
export function searchSchema(schema: SchemaField, search: string): FoundSchema {
  const words = search.trim().toLowerCase();
  if (words === '') return { schema, cut: false };

  let left = MOST_SEARCHED;
  let hasMoreFields = false;
  const matches = ({ key, text }: SchemaField) =>
    [key, text].some((held) => held.toLowerCase().includes(words));
  const keptOf = ({ children }: SchemaField) => {
    hasMoreFields ||= children.length === MOST_CHILDREN;
    return children.map(kept).filter((child) => child !== null);
  };
  /** A list or map that is found by its own key stays whole, unless something in it is found too. */
  const kept = (field: SchemaField): SchemaField | null => {
    left -= 1;
    if (left < 0) return null;
    const children = field.canOpen ? keptOf(field) : [];
    if (children.length > 0) return { ...field, children };
    return matches(field) ? field : null;
  };

  // The item itself has no name to be found by.
  const children = keptOf(schema);
  return {
    schema: children.length > 0 ? { ...schema, children } : null,
    cut: left < 0 || hasMoreFields,
  };
}
