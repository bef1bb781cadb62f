import { addToWrite } from '@velmora/hooks/shared/open-to-write';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { SkeletonBar } from '@velmora/ui/status/skeleton';
import { Children, type ReactNode } from 'react';

export interface CardColumnProps {
  'data-test': string;
  addLabel: string;
  onAdd(): void;
  /** The cards, from top to bottom. */
  children: ReactNode;
}

/** The cards of a 工作台 and the button that adds another one. */
export function CardColumn({ addLabel, onAdd, children, ...rest }: CardColumnProps) {
  return (
    <div {...rest} data-card-column className="mx-auto flex max-w-7xl flex-col gap-6 p-6 lg:px-12">
      {children}
      {/* The first card exists only once the lists are read. Until then, the button would be in its place. */}
      {Children.count(children) === 0 ? (
        <SkeletonCard />
      ) : (
        <Button
          variant="outline"
          data-test="add-card"
          className="self-center"
          onClick={({ currentTarget }) => addToWrite(onAdd, currentTarget.parentElement)}
        >
          <Icon name="plus" />
          {addLabel}
        </Button>
      )}
    </div>
  );
}

const SkeletonCard = () => (
  <div aria-busy="true" className="flex h-96 flex-col gap-4 rounded-xl border border-line bg-surface-2 p-4">
    {Array.from({ length: 4 }, (_, at) => (
      <SkeletonBar key={at} at={at} />
    ))}
  </div>
);
