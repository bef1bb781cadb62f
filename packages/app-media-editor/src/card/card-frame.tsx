import { useLostWordsToast } from '@velmora/app-shared/toast/use-lost-words-toast';
import { cn } from '@velmora/core/look/cn';
import { focusBeside } from '@velmora/ui/button/focus-beside';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import type { ReactNode } from 'react';

export interface CardFrameProps {
  /** The id of the card's element. The page uses it to scroll to the card. */
  id: string;
  title: string;
  removeLabel: string;
  /** Undefined for the only card, which cannot be removed. Returns its prompt if nothing was generated from it. */
  onRemove: (() => string) | undefined;
  results: ReactNode;
  /** Always at the bottom of the left side. */
  foot: ReactNode;
  /** The fields for what is to be generated. */
  children: ReactNode;
}

/** One card of a 工作台, with the settings on the left and the results on the right, or below if there is no room. */
export function CardFrame({ id, title, removeLabel, onRemove, results, foot, children }: CardFrameProps) {
  return (
    <section
      id={id}
      data-test="workspace-card"
      className="@container rounded-xl border border-line bg-surface-2 shadow-sm"
    >
      <div className="flex min-h-100 flex-col @2xl:flex-row">
        <div className="flex min-w-0 flex-col gap-3 p-4 @2xl:w-1/3">
          <header role="none" className="-my-1 flex h-7 items-center justify-between">
            <h2 className="font-semibold">{title}</h2>
            {onRemove && <RemoveCardButton label={removeLabel} onRemove={onRemove} />}
          </header>
          {children}
          <div className="mt-auto flex flex-col gap-3">{foot}</div>
        </div>
        <div
          className={cn(
            'flex min-w-0 grow flex-col rounded-b-xl border-t border-line bg-surface-4 p-4',
            '@2xl:w-2/3 @2xl:rounded-l-none @2xl:rounded-r-xl @2xl:border-t-0 @2xl:border-l',
          )}
        >
          {results}
        </div>
      </div>
    </section>
  );
}

function RemoveCardButton({ label, onRemove }: { label: string; onRemove(): string }) {
  const offerLostWords = useLostWordsToast();
  const remove = (button: HTMLElement) => {
    const column = button.closest('[data-card-column]')!;
    const buttons = column.querySelectorAll<HTMLElement>('[data-test=remove-card]');
    // If one of two cards is removed, the other loses its remove button too, because the last card cannot be removed.
    const staying = buttons.length > 2 ? buttons : [];
    focusBeside(button, staying, column.querySelector<HTMLElement>('[data-test=add-card]'));
    const words = onRemove();
    if (words) offerLostWords({ title: '移除的工作台有還沒用過的提示詞', words, copyLabel: '複製提示詞' });
  };
  return (
    <Tooltip content={label}>
      <IconButton
        data-test="remove-card"
        label={label}
        tone="danger"
        onClick={({ currentTarget }) => remove(currentTarget)}
      >
        <Icon name="trash" />
      </IconButton>
    </Tooltip>
  );
}
