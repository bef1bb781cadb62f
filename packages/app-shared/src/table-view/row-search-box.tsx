/*
 * A controlled search field whose text lives in the RowSearch store. Typing goes to the store
 * through `typed`, and the resulting term comes back through useSearchTerm to fill the field. The
 * browser's own cancel button is hidden by a class, and an IconButton takes its place while there
 * is a term.
 */
import { cn } from '@velmora/core/look/cn';
import { TEXT_FILTER_MAX_LENGTH } from '@velmora/core/custom-table/row-filter/filter-kind-rules';
import { useSearchTerm, type RowSearch } from '@velmora/hooks/table-view/row-search';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useRef } from 'react';

interface RowSearchBoxProps {
  search: RowSearch;
  label: string;
  /**
   * A disabled field also loses its clear button, even if it still holds a term.
   */
  disabled?: boolean;
}

/** The search for rows in the toolbar of a page of views. */
export function RowSearchBox({ search, label, disabled = false }: RowSearchBoxProps) {
  const term = useSearchTerm(search);
  // Read without subscribing, since it is an action. The hook above supplies the value that
  // changes.
  const { typed } = search.getState();
  const box = useRef<HTMLInputElement>(null);

  return (
    <div className="relative flex w-44 min-w-24 items-center sm:w-56">
      <Icon name="search" className="pointer-events-none absolute left-2.5 text-muted" />
      <TextInput
        ref={box}
        type="search"
        data-test="row-search"
        aria-label={label}
        placeholder={label}
        maxLength={TEXT_FILTER_MAX_LENGTH}
        value={term}
        disabled={disabled}
        onChange={(words) => typed(String(words))}
        className={cn(
          'pl-8 text-ellipsis [&::-webkit-search-cancel-button]:appearance-none',
          term !== '' && 'pr-8',
        )}
      />
      {term !== '' && !disabled && (
        <IconButton
          label="清除搜尋"
          data-test="row-search-clear"
          onClick={() => {
            typed('');
            // The empty term removes the clear button, and the focus would vanish with it. So the
            // focus moves to the field, ready for the next search.
            box.current?.focus();
          }}
          className="absolute right-1 size-6 text-sm"
        >
          <Icon name="x" />
        </IconButton>
      )}
    </div>
  );
}
