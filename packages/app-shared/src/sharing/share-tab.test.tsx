/*
 * Tests `ShareTab` together with the real hooks for the link and the switch, against the test
 * kit's site. `Host` plays the part of the dialog's owner: it keeps the saved slug and the read
 * value, and sends changes through the page endpoints. One test covers typing, saving and copying
 * a link, the other a refused switch followed by a new read.
 */
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { call } from '@velmora/core/http/endpoint';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useCustomLink } from '@velmora/hooks/sharing/use-custom-link';
import { usePublicBox } from '@velmora/hooks/sharing/use-public-box';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { compose, endComposing, pressEnterInComposition, releaseEnter } from '@velmora/test-kit/input-method';
import { stopTime } from '@velmora/test-kit/pass-time';
import { SEEDED_PAGES } from '@velmora/test-kit/site/document';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ShareTab } from './share-tab';

const { setPublic, setSlug } = pageEndpoints;

/**
 * Holds what the server is known to have, while the drafts, errors and pending state come from the
 * two hooks.
 */
function Host({ pageId }: { pageId: string }) {
  const params = { id: pageId };
  const http = useHttpClient();
  const [slug, setSavedSlug] = useState<string | null>(null);
  const [readAsPublic, setReadAsPublic] = useState(false);
  // The callback returns the slug from the response, not the typed one, because the site may store
  // another spelling.
  const link = useCustomLink(
    null,
    async (slug) => (await call(http, setSlug, { params, body: { slug } })).slug,
    setSavedSlug,
  );
  // Its first argument is the value last read; the button 重新讀取 changes it to imitate a new read.
  const box = usePublicBox(
    readAsPublic,
    async (is_public) => (await call(http, setPublic, { params, body: { is_public } })).is_public,
  );
  return (
    <main>
      <button onClick={() => setReadAsPublic(true)}>重新讀取</button>
      <ShareTab
        link={`https://site.example/document-share/${slug ?? pageId}`}
        prefix="/document-share/"
        slug={slug}
        maySaveSlug
        slugDraft={link.draft}
        onSlugType={link.type}
        onSlugSave={link.save}
        slugError={link.error}
        isPublic={box.value}
        mayChangePublic={!box.saving}
        publicError={box.error}
        onTogglePublic={(next) => void box.toggle(next)}
      />
    </main>
  );
}

test('a custom link is saved on Enter, and the copied address contains it', async () => {
  const { screen, copied, site } = await openApp({
    app: <Host pageId={SEEDED_PAGES.notes} />,
    seed: ['document'],
  });
  stopTime();
  // The Enter that ends a composition saves nothing, neither when it is pressed nor when it is released.
  await screen.getByTestId('share-slug-input').click();
  // The order matters: text is composed, Enter is pressed inside the composition, the composition
  // ends, and only then is Enter released.
  await compose('ㄗㄨˇ');
  await pressEnterInComposition();
  await endComposing('組');
  await releaseEnter();
  // Asking the site for its received requests shows that no save was sent, which the screen alone
  // could not prove.
  expect(await site.askedFor(setSlug)).toEqual([]);
  await screen.getByTestId('share-slug-input').fill('handbook');
  await userEvent.keyboard('{Enter}');
  // This address is already taken, so the draft is refused and the next attempt has to replace it.
  await expect.element(screen.getByTestId('share-slug-error')).toHaveTextContent('這個連結已經有人使用。');
  await screen.getByTestId('share-slug-input').fill('Team');
  await userEvent.keyboard('{Enter}');
  // `Team` was typed but the address ends in `team`: `Host` builds it from the saved slug and not
  // from the draft.
  await expect
    .element(screen.getByTestId('share-link'))
    .toHaveValue('https://site.example/document-share/team');
  await screen.getByRole('button', { name: '複製連結' }).click();
  await expect.poll(() => copied).toEqual(['https://site.example/document-share/team']);
});

test('after an error the switch goes back and a message is shown, and a new read updates the switch', async () => {
  const { screen } = await openApp({ app: <Host pageId={SEEDED_PAGES.meeting} />, seed: ['document'] });
  const toggle = screen.getByTestId('share-public');
  const note = screen.getByText('目前只有有權限的人打得開這個連結');
  // Clicking the note works the switch too, so the label does not have to be hit.
  await note.click();
  await expect.element(screen.getByTestId('share-public-error')).toHaveTextContent('你沒有權限這麼做。');
  // The site refused the change, so the switch shows the read value, false, again.
  await expect.element(toggle).toHaveAttribute('aria-pressed', 'false');
  await screen.getByRole('button', { name: '重新讀取' }).click();
  await expect.element(toggle).toHaveAttribute('aria-pressed', 'true');
  // The locator searches by text, so it finds nothing once the line for a public page has taken
  // its place.
  await expect.element(note).not.toBeInTheDocument();
});
