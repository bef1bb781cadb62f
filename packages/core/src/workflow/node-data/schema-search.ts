import { MOST_CHILDREN, type SchemaField } from './schema';

export interface FoundSchema {
  /** Null if nothing was found. */
  schema: SchemaField | null;
  /** Whether the search was ended early because there is too much data. */
  cut: boolean;
}

const MOST_SEARCHED = 50_000;

/** The part of a schema that matches a search. Without a search text, it is the whole schema. */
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
  /** If the key of a list or object matches, all of its content is kept, unless something in it matches too. */
  const kept = (field: SchemaField): SchemaField | null => {
    left -= 1;
    if (left < 0) return null;
    const children = field.canOpen ? keptOf(field) : [];
    if (children.length > 0) return { ...field, children };
    return matches(field) ? field : null;
  };

  // The item itself has no key that could match.
  const children = keptOf(schema);
  return {
    schema: children.length > 0 ? { ...schema, children } : null,
    cut: left < 0 || hasMoreFields,
  };
}
