/*
 * Draws the price list as a titled section with one card for each price group. The heading stands
 * outside the part that reads, so it stays in place while the list is loading or has failed.
 * Prices does the read and returns either NotRead or the cards, and core turns each row of a card
 * into its lines of text.
 */
import { readOf } from '@velmora/core/async/read';
import {
  PRICE_LIST_LOAD_FAILED,
  PRICE_LIST_TITLE,
  priceLines,
} from '@velmora/core/settings/usage/price-words';
import type { PriceGroup } from '@velmora/core/settings/usage/usage-requests';
import { USAGE_LOADING } from '@velmora/core/settings/usage/usage-words';
import { usePriceList } from '@velmora/hooks/settings/usage/use-usage';
import { Card } from '@velmora/ui/card/card';
import { StatusText } from '@velmora/ui/form/status-text';
import { NotRead } from '@velmora/ui/status/not-read';

export const PricesTab = () => (
  <section className="max-w-160 space-y-4">
    <h2 className="text-base font-semibold">{PRICE_LIST_TITLE}</h2>
    <Prices />
  </section>
);

/**
 * The cards are returned as a plain array, so they are direct children of the section and get its
 * `space-y-4` gaps. With an empty list only the heading is left.
 */
function Prices() {
  const read = readOf(usePriceList(), () => PRICE_LIST_LOAD_FAILED);
  if (read.state !== 'loaded')
    return <NotRead read={read} reading={<StatusText role="status">{USAGE_LOADING}</StatusText>} />;
  return read.value.map((group) => <PriceCard key={group.key} group={group} />);
}

/**
 * The lines of a row are keyed by their own text, so they must differ within that row. A missing
 * or empty `note` adds no line.
 */
const PriceCard = ({ group: { label, rows, note } }: { group: PriceGroup }) => (
  <Card className="space-y-3">
    <h3 className="text-sm text-muted">{label}</h3>
    <ul className="divide-y divide-line">
      {rows.map((row) => (
        <li key={row.key} className="space-y-1 py-3 first:pt-0 last:pb-0">
          <p>
            <strong className="font-semibold">{row.label}</strong>
            <span className="ml-2 text-xs text-muted">{row.unit}</span>
          </p>
          {priceLines(row).map((line) => (
            <p key={line} className="text-sm">
              {line}
            </p>
          ))}
        </li>
      ))}
    </ul>
    {note && <StatusText size="xs">{note}</StatusText>}
  </Card>
);
