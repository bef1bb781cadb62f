/*
 * Shows the current plan with a link to the subscription page, and below it one card for each
 * usage bar. The point query is turned into a read first, and until that is loaded NotRead takes
 * the place of the whole tab, so the code after the early return can use the value without further
 * checks. Core works out the bars and the words of the link from that one value, and PeriodCard
 * only draws them.
 */
import { readOf } from '@velmora/core/async/read';
import {
  barsOf,
  CURRENT_PLAN_LABEL,
  planLinkWords,
  POINT_USAGE_LOAD_FAILED,
  SUBSCRIPTION_PATH,
  USAGE_LOADING,
  type UsageBar,
} from '@velmora/core/settings/usage/usage-words';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { usePointUsage } from '@velmora/hooks/settings/usage/use-usage';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { Card } from '@velmora/ui/card/card';
import { StatusText } from '@velmora/ui/form/status-text';
import { MeterBar } from '@velmora/ui/status/meter';
import { NotRead } from '@velmora/ui/status/not-read';

export function OverviewTab() {
  const read = readOf(usePointUsage(), () => POINT_USAGE_LOAD_FAILED);
  const sitePages = useSitePages();
  // Both hooks are called above this return, because React needs the same hooks in the same order
  // at every render.
  if (read.state !== 'loaded')
    return <NotRead read={read} reading={<StatusText role="status">{USAGE_LOADING}</StatusText>} />;
  const data = read.value;

  return (
    <div className="@container max-w-160 space-y-4">
      <Card className="flex flex-wrap items-center justify-between gap-3">
        <p>
          {CURRENT_PLAN_LABEL}
          <strong className="font-semibold">{data.level.label}</strong>
        </p>
        <Button variant="outline" asChild>
          {/* This opens a new window, because the work of the AI agents on this computer stops when this window is
              about to leave its page. */}
          <a href={sitePages.address(SUBSCRIPTION_PATH)} target="_blank" rel="noopener noreferrer">
            {planLinkWords(data.level)}
            <Icon name="external" />
          </a>
        </Button>
      </Card>
      <div className="grid grid-cols-1 gap-4 @sm:grid-cols-2">
        {barsOf(data).map((bar) => (
          <PeriodCard key={bar.key} bar={bar} />
        ))}
      </div>
    </div>
  );
}

/**
 * `full` marks the card in two ways, with the danger colour and with an error icon, so that the
 * state is not told by colour alone.
 */
const PeriodCard = ({ bar: { title, numbers, again, percent, full } }: { bar: UsageBar }) => (
  <Card className="space-y-3">
    <p>
      {`${title}　`}
      <strong className={full ? 'font-semibold text-danger-ink' : 'font-semibold'}>
        {full && <Icon name="error" className="-mt-0.5 mr-1" />}
        {numbers}
      </strong>
    </p>
    <MeterBar percent={percent} full={full} data-test="period-fill" />
    <StatusText size="xs">{again}</StatusText>
  </Card>
);
