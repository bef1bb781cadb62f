/*
 * Lays out the search box and the filters that the plan of a list asks for, with a button that
 * clears them. It keeps no state: values and errors are read from `controls`, and each change goes
 * back there.
 */
import type { ListPlan } from '@velmora/core/list-table/list-answer';
import type { ListTableControls } from '@velmora/hooks/list-table/list-table-controls';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { FilterPart } from './filter-part';
import { SearchBox } from './search-box';

export function FilterBar({ plan, controls }: { plan: ListPlan; controls: ListTableControls }) {
  // `canClear` alone is enough to show the bar. Otherwise the person could not clear anything in a
  // list whose plan offers neither search nor filters.
  if (!plan.search && plan.filters.length === 0 && !controls.canClear) return null;
  return (
    <div className="space-y-1">
      <div className="grid grid-cols-1 gap-4 @md:grid-cols-2 @4xl:grid-cols-4">
        {plan.search && (
          <SearchBox
            placeholder={plan.search.placeholder}
            words={controls.words}
            onSearch={controls.search}
          />
        )}
        {plan.filters.map((filter) => {
          // A filter without errors has no entry here. Several reasons are joined into one line.
          const reasons = controls.placed.byFilter[filter.key];
          return (
            <div key={filter.key} className="space-y-1">
              <FilterPart
                filter={filter}
                value={controls.values[filter.key] ?? ''}
                onChange={(value) => controls.filter(filter, value)}
              />
              {reasons && <StatusText tone="error">{reasons.join(' ')}</StatusText>}
            </div>
          );
        })}
      </div>
      {controls.canClear && (
        <div className="flex justify-end">
          <Button variant="link" onClick={controls.clear}>
            清除篩選
          </Button>
        </div>
      )}
    </div>
  );
}
