import { TEMPLATE_NUMBERS_SEPARATOR } from '@velmora/core/template/template-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Fragment, type ReactNode } from 'react';

export interface TemplateCardWordsProps {
  title: string;
  owner?: string | null;
  numbers?: string | null;
  testPrefix: string;
  /** The line under the title. */
  children?: ReactNode;
}

/** The texts of a card. They are spans, so that they can be inside a button. */
export function TemplateCardWords({ title, owner, numbers, testPrefix, children }: TemplateCardWordsProps) {
  return (
    <span className="flex min-w-0 flex-col gap-1 wrap-anywhere">
      <span data-test={`${testPrefix}-name`} className="text-sm font-semibold">
        {toVisibleText(title)}
      </span>
      {Boolean(children) && (
        <span data-test={`${testPrefix}-line`} className="text-sm text-ink/80">
          {children}
        </span>
      )}
      {owner && (
        <span data-test={`${testPrefix}-owner`} className="text-xs text-muted">
          分享者：{toVisibleText(owner)}
        </span>
      )}
      {numbers && (
        <span data-test={`${testPrefix}-numbers`} className="text-xs text-muted">
          {/* The line can break between these parts, but not inside a date. */}
          {numbers.split(TEMPLATE_NUMBERS_SEPARATOR).map((part, at) => (
            <Fragment key={at}>
              {at > 0 && TEMPLATE_NUMBERS_SEPARATOR}
              <span className="inline-block">{part}</span>
            </Fragment>
          ))}
        </span>
      )}
    </span>
  );
}
