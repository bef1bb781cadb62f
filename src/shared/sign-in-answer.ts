/** The result of the person's visit to the site's sign-in page. */
export type SignInAnswer =
  /** The unchanged text after the "?" of the return address. */
  | { readonly kind: 'returned'; readonly query: string }
  | { readonly kind: 'refused' }
  | { readonly kind: 'timed-out' }
  | { readonly kind: 'cancelled' };
