import * as v from 'valibot';

/** A scroll turns the wheel by at most this many steps. */
export const MOST_STEPS = 10;

const filledText = v.pipe(v.string(), v.nonEmpty());
/** An argument of a wrong type is treated as missing. */
const lenientOptional = <Schema extends v.GenericSchema>(schema: Schema) =>
  v.fallback(v.optional(schema), undefined);

/**
 * `site` is the website that the tab showed when the site last heard of it. If the tab shows another one now, the
 * request is refused.
 */
const tabEntries = { tab: v.string(), site: lenientOptional(v.string()) };
/** `ref` is an element's reference, such as "e1", from the result of a snapshot or a find. */
const elementEntries = { ...tabEntries, ref: filledText };

/** The kinds of Browser Request by the names that the site uses, each with its arguments. */
export const BROWSER_REQUEST_ARGUMENTS = {
  open: v.pipe(
    v.object({
      url: lenientOptional(v.pipe(v.string(), v.regex(/\S/))),
      go: lenientOptional(v.picklist(['back', 'forward', 'reload'])),
      tab: v.nullish(v.string()),
      new_tab: lenientOptional(v.boolean()),
      site: tabEntries.site,
    }),
    // After this, `tab` is undefined if the page must be opened in a new tab.
    v.transform(({ url, go, tab, new_tab }) => ({ url, go, tab: new_tab ? undefined : (tab ?? undefined) })),
    v.check(({ url, go }) => (url === undefined) !== (go === undefined), 'Give either url or go.'),
    v.check(({ go, tab }) => go === undefined || tab !== undefined, 'A move needs an open tab.'),
  ),
  snapshot: v.object({
    ...tabEntries,
    filter: v.nullish(v.picklist(['interactive', 'all']), 'interactive'),
    ref: lenientOptional(filledText),
  }),
  find: v.object({ ...tabEntries, query: filledText }),
  read_text: v.object(tabEntries),
  click: v.object({ ...elementEntries, double: v.nullish(v.boolean(), false) }),
  type: v.object({
    ...elementEntries,
    text: v.string(),
    clear: v.nullish(v.boolean(), true),
    submit: v.nullish(v.boolean(), false),
  }),
  /** `keys` is a combination such as "ctrl+a", "shift+Tab" or "Enter". */
  press: v.object({ ...tabEntries, keys: filledText }),
  scroll: v.object({
    ...tabEntries,
    ref: lenientOptional(filledText),
    direction: v.fallback(v.optional(v.picklist(['up', 'down']), 'down'), 'down'),
    amount: v.nullish(v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(MOST_STEPS)), 3),
  }),
  /** `value` is an option's text or value; `checked` is for check boxes and radio buttons. */
  choose: v.object({
    ...elementEntries,
    value: v.nullish(v.string(), ''),
    checked: v.nullish(v.boolean(), true),
  }),
  switch_tab: v.object(tabEntries),
  close_tab: v.object(tabEntries),
};

export type BrowserRequestKind = keyof typeof BROWSER_REQUEST_ARGUMENTS;

/** The arguments as the site sends them. */
export type BrowserRequestArguments<Kind extends BrowserRequestKind> = v.InferInput<
  (typeof BROWSER_REQUEST_ARGUMENTS)[Kind]
>;

/** The arguments after parsing, with their defaults filled in. */
export type BrowserRequestInput<Kind extends BrowserRequestKind> = v.InferOutput<
  (typeof BROWSER_REQUEST_ARGUMENTS)[Kind]
>;
