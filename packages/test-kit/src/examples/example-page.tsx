/*
 * Gathers the example files into named pages and draws one page as a grid. The key is the path
 * without './' and '.tsx', so './dates.tsx' becomes 'dates'. Files without a default export, such
 * as shared helpers, are dropped.
 */
import type { ExampleGroup } from './example-group';

/** The pages of examples, by the name of their file. */
export const EXAMPLE_PAGES: Readonly<Record<string, readonly ExampleGroup[]>> = Object.fromEntries(
  Object.entries(
    import.meta.glob<{ default?: readonly ExampleGroup[] }>(
      ['./*.tsx', '!./example-page.tsx', '!./start.tsx', '!./*.test.tsx'],
      {
        eager: true,
      },
    ),
  ).flatMap(([path, file]) => (file.default ? [[path.slice(2, -4), file.default]] : [])),
);

/**
 * Titles are the React keys and must be unique within a page.
 */
export function ExamplePage({ groups }: { groups: readonly ExampleGroup[] }) {
  return (
    <div data-examples className="grid grid-cols-3 gap-x-10 gap-y-6 bg-surface-3 p-8">
      {groups.map(({ title, Examples, isWide }) => (
        <section key={title} className={isWide ? 'col-span-3' : 'min-w-0'}>
          <h2 className="mb-2 text-xs text-muted">{title}</h2>
          <Examples />
        </section>
      ))}
    </div>
  );
}
