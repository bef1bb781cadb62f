/*
 * Turns the marks of one span of a formula's result into a link address and a list of CSS classes.
 * `formulaSpanClass` asks `formulaSpanLink` whether the link is accepted, so a span with a
 * rejected address does not look like a link either.
 */
import type { FormulaSpan } from '../field/formula-value';

interface SpanColour {
  text: string;
  background: string;
}

/** The colours that a formula can give to text, by name. */
const FORMULA_SPAN_COLOURS = new Map<string, SpanColour>([
  ['gray', { text: 'text-muted', background: 'bg-surface-press' }],
  ['red', { text: 'text-danger-ink', background: 'bg-danger-wash' }],
  ['orange', { text: 'text-petal-orange', background: 'bg-petal-orange-wash' }],
  ['yellow', { text: 'text-warning-ink', background: 'bg-warning-wash' }],
  ['green', { text: 'text-success-ink', background: 'bg-petal-green-wash' }],
  ['blue', { text: 'text-petal-blue', background: 'bg-petal-blue-wash' }],
  ['purple', { text: 'text-petal-purple', background: 'bg-petal-purple-wash' }],
  ['pink', { text: 'text-petal-pink', background: 'bg-petal-pink-wash' }],
]);

const LINK_SCHEMES = ['http:', 'https:', 'mailto:', 'tel:'];

/** The address of a link. Null if it is not safe to open. */
export function formulaSpanLink({ link }: Pick<FormulaSpan, 'link'>): string | null {
  // A missing link becomes '', which `URL.canParse` rejects. A relative address such as '/a' is
  // rejected too, because no base is given.
  const address = link?.trim() ?? '';
  return URL.canParse(address) && LINK_SCHEMES.includes(new URL(address).protocol) ? address : null;
}

/** An unknown colour is ignored. */
export function formulaSpanClass(span: FormulaSpan): string {
  const { bold, italic, underline, strike, code } = span;
  const background = FORMULA_SPAN_COLOURS.get(span.background ?? '')?.background;
  const colour = FORMULA_SPAN_COLOURS.get(span.color ?? '')?.text;
  const isLink = formulaSpanLink(span) !== null;
  // Chosen colours win over those of code and links. A bold link in red gives 'font-semibold
  // underline underline-offset-4 text-danger-ink', without 'text-primary-ink'.
  return [
    bold && 'font-semibold',
    italic && 'italic',
    (underline || isLink) && 'underline',
    isLink && 'underline-offset-4',
    strike && 'line-through',
    code && 'rounded-sm px-1 font-mono text-code',
    background ?? (code && 'bg-surface-press'),
    background && !code && 'rounded-sm px-0.5',
    colour ?? (isLink && 'text-primary-ink'),
  ]
    .filter(Boolean)
    .join(' ');
}
