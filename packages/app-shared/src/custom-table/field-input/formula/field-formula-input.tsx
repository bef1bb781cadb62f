/*
 * Draws a calculated value as read-only content. One drawing is derived from the raw value, and
 * its kind decides between nothing, a disabled checkbox and text inside `ShownValue`. Text that
 * comes with spans is drawn run by run, and each run is also given the site text that belongs
 * behind it, which is an empty string unless the run ends a link.
 */
import { drawnRuns, drawnText } from '@velmora/core/custom-table/field-input/long-text';
import { formulaValueDrawing, type FormulaSpan } from '@velmora/core/custom-table/field/formula-value';
import { VALUE_SEPARATOR } from '@velmora/core/custom-table/field/unknown-value-text';
import { formulaSpanClass, formulaSpanLink } from '@velmora/core/custom-table/formula/formula-span-looks';
import { siteBehindLink } from '@velmora/core/markdown/site-behind-link';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Checkbox } from '@velmora/ui/form/choices/checkbox';
import { ShownValue } from '../shown-value';

interface FieldFormulaInputProps {
  value: unknown;
  inGrid?: boolean;
  cut?: boolean;
}

/** Shows the result of a 公式 field, which the site calculates. It is always read-only. */
export function FieldFormulaInput({ value, inGrid, cut }: FieldFormulaInputProps) {
  const place = { inGrid, cut };
  const drawing = formulaValueDrawing(value);
  switch (drawing.kind) {
    case 'empty':
      return null;
    case 'checkbox':
      return (
        <span className="inline-flex min-h-8.5 items-center gap-2 text-sm">
          <Checkbox checked={drawing.checked} disabled aria-label={drawing.words} />
          {drawing.words}
        </span>
      );
    case 'text':
      return (
        <ShownValue {...place}>
          {drawing.spans
            ? drawnRuns(drawing.spans).map((span, at, spans) => (
                <Run key={at} span={span} site={siteAfter(spans, at)} />
              ))
            : drawnText(drawing.text)}
        </ShownValue>
      );
    case 'words':
      return <ShownValue {...place}>{drawnText(drawing.text)}</ShownValue>;
    case 'list':
      return <ShownValue {...place}>{drawnText(drawing.items.join(VALUE_SEPARATOR))}</ShownValue>;
  }
}

/**
 * Returns what `siteBehindLink` returns for a link, but only at its last span. A link can consist of several spans,
 * such as a bold and a plain one.
 */
function siteAfter(spans: readonly FormulaSpan[], at: number): string {
  const link = formulaSpanLink(spans[at]!);
  // Neighbouring spans with the same `link` form one link, so a span that such a neighbour follows
  // gets no site. There is no neighbour after the last span, so a link ends there at the latest.
  if (link === null || spans[at + 1]?.link === spans[at]!.link) return '';
  // Looks backwards for the nearest span with a different `link`; the link starts right after it.
  // For the links A, B, B and `at` 2, the index found is 0 and `first` is 1. If no earlier span
  // differs, -1 + 1 gives 0.
  const first = spans.findLastIndex((span, before) => before < at && span.link !== spans[at]!.link) + 1;
  const words = spans.slice(first, at + 1).map(({ text }) => text);
  return siteBehindLink(link, [words.join('')]);
}

function Run({ span, site }: { span: FormulaSpan; site: string }) {
  const link = formulaSpanLink(span);
  const className = formulaSpanClass(span);
  if (link === null) return <span className={className}>{span.text}</span>;
  return (
    <>
      <a href={link} target="_blank" rel="noopener noreferrer" className={className}>
        {toVisibleText(span.text)}
      </a>
      {site}
    </>
  );
}
