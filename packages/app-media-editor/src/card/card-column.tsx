import { addToWrite } from '@velmora/hooks/shared/open-to-write';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import type { ReactNode } from 'react';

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
      <Button
        variant="outline"
        data-test="add-card"
        className="self-center"
        onClick={({ currentTarget }) => addToWrite(onAdd, currentTarget.parentElement)}
      >
        <Icon name="plus" />
        {addLabel}
      </Button>
    </div>
  );
}
