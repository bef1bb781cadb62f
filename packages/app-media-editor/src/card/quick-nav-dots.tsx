import { cn } from '@velmora/core/look/cn';
import { edgesOf, pageScroller, scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useEffect, useState } from 'react';
import { smoothScrollTo } from './smooth-scroll-to';
import { SCROLL_MS } from './use-follow-scroll-request';

export interface QuickNavDot {
  /** The id of the card's element. */
  elementId: string;
  name: string;
}

const TIP_OPTIONS = { placement: 'left' } as const;

const quickNavLabel = (index: number, name: string) => `前往工作台 ${index + 1}: ${name}`;

/** A dot for each card of a long tab, at the right edge of a wide window. Pressing it scrolls to the card. */
export function QuickNavDots({ dots }: { dots: readonly QuickNavDot[] }) {
  const active = useActiveCard(dots);
  if (dots.length < 2) return null;

  const go = (elementId: string) => {
    const card = document.getElementById(elementId);
    if (card) smoothScrollTo(card, SCROLL_MS);
  };
  return (
    <TooltipBox options={TIP_OPTIONS}>
      {/* With many cards, the dots are closer together. */}
      <nav
        aria-label="快速導覽"
        className="fixed top-1/2 right-4 z-10 hidden max-h-[80vh] -translate-y-1/2 flex-col lg:flex"
      >
        {dots.map(({ elementId, name }, index) => (
          <button
            key={elementId}
            type="button"
            aria-label={quickNavLabel(index, name)}
            aria-current={index === active || undefined}
            data-tip={`#${index + 1} ${name}`}
            onClick={() => go(elementId)}
            className="group/dot flex h-6 min-h-1 w-6 shrink cursor-pointer items-center justify-center rounded-full"
          >
            <span
              className={cn(
                'size-2 shrink-0 rounded-full transition',
                index === active ? 'scale-125 bg-primary' : 'bg-edge group-hover/dot:scale-110',
              )}
            />
          </button>
        ))}
      </nav>
    </TooltipBox>
  );
}

function useActiveCard(dots: readonly QuickNavDot[]): number {
  const latest = useLatest(dots);
  const [active, setActive] = useState(0);
  useEffect(() => {
    const measure = () => setActive(activeCardIndex(latest.read().map(({ elementId }) => elementId)));
    const measuring = requestAnimationFrame(measure);
    // A scroll event does not bubble, but the window receives it in the capture phase.
    window.addEventListener('scroll', measure, { capture: true, passive: true });
    return () => {
      cancelAnimationFrame(measuring);
      window.removeEventListener('scroll', measure, { capture: true });
    };
  }, [latest]);
  return active;
}

/** Returns the index of the card in the middle of the view, or of the nearest one. */
export function activeCardIndex(elementIds: readonly string[]): number {
  const cards = elementIds.flatMap((id, index) => {
    const element = document.getElementById(id);
    return element ? [{ index, element }] : [];
  });
  if (!cards[0]) return 0;

  const view = edgesOf(scrollableAncestor(cards[0].element) ?? pageScroller());
  const middle = (view.top + view.bottom) / 2;
  const distances = cards.map(({ index, element }) => {
    const { top, bottom, height } = element.getBoundingClientRect();
    const holdsMiddle = top <= middle && bottom >= middle;
    return { index, distance: holdsMiddle ? -1 : Math.abs(top + height / 2 - middle) };
  });
  return distances.reduce((nearest, card) => (card.distance < nearest.distance ? card : nearest)).index;
}
