/**
 * Picks a person on the practice site's sign-in page, as the browser's form does. Returns the address to which the site
 * then sends the browser back.
 */
export async function pickPerson(authorizationUrl: string, personId: string): Promise<string> {
  const { origin, pathname, searchParams } = new URL(authorizationUrl);
  const page = await (await fetch(authorizationUrl)).text();
  const form = new URLSearchParams(searchParams);
  form.set('form_key', /name="form_key" value="([^"]+)"/.exec(page)![1]!);
  form.set('person', personId);
  const answer = await fetch(`${origin}${pathname}`, { method: 'POST', body: form, redirect: 'manual' });
  return answer.headers.get('location')!;
}
