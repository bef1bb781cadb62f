/*
 * Two tabs that each give ListTable the address of a list and a function that draws its summary.
 * Core turns the summary into figures, and Figures lays them out as cards above a shared grid
 * style.
 */
import { ListTable } from '@velmora/app-shared/list-table/list-table';
import {
  aiSpendFigures,
  researchLookupFigures,
  type UsageFigure,
} from '@velmora/core/settings/usage/usage-figures';
import {
  AI_SPEND_LIST_ADDRESS,
  RESEARCH_LOOKUP_LIST_ADDRESS,
} from '@velmora/core/settings/usage/usage-requests';
import { StatCard } from '@velmora/ui/card/card';

export const AiSpendCallsTab = () => (
  <ListTable
    address={AI_SPEND_LIST_ADDRESS}
    renderSummary={(summary) => (
      <Figures className="@sm:grid-cols-2 @4xl:grid-cols-4" figures={aiSpendFigures(summary)} />
    )}
  />
);

export const ApiSpendCallsTab = () => (
  <ListTable
    address={RESEARCH_LOOKUP_LIST_ADDRESS}
    renderSummary={(summary) => (
      <Figures className="@sm:grid-cols-2" figures={researchLookupFigures(summary)} />
    )}
  />
);

/**
 * `className` adds columns for wider containers, and below those widths the grid has one column.
 * The labels serve as keys, so they must differ within one summary.
 */
const Figures = ({ className, figures }: { className: string; figures: UsageFigure[] }) => (
  <div className={`grid gap-4 ${className}`}>
    {figures.map((figure) => (
      <StatCard key={figure.label} {...figure} />
    ))}
  </div>
);
