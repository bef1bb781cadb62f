/*
 * Renders the hooks for generating and for choosing an API key in a small app, and checks them
 * against a test site. The page builds the stores once, and an invisible card copies its hook
 * values into a variable after each render, which the tests poll and act on. Because these values
 * belong to the last render, a test waits for a change to show before it takes the next step that
 * relies on it. The second test leaves out the card stores and uses the key hook alone.
 */
import { imageModelById } from '@velmora/core/media-editor/media-models';
import {
  type ImageMakeRequest,
  makeImagesEndpoint,
} from '@velmora/core/media-editor/image-workspace/image-make-endpoint';
import { usableCredentialsEndpoint } from '@velmora/core/media-editor/usable-credentials';
import { rowsOf } from '@velmora/core/async/read';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { useLayoutEffect, useState } from 'react';
import { expect, test } from 'vitest';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import {
  MediaEditorContext,
  type MediaEditorContextValue,
  useMediaEditor,
} from '../frame/media-editor-context';
import { createMediaEditorStore } from '../frame/media-editor-store';
import { loadMediaOptions } from '../frame/media-options';
import { createImageMakingStores } from '../image-workspace/image-making-stores';
import { useCards } from '../image-workspace/use-image-cards';
import { useImageCardGenerate } from '../image-workspace/use-image-card-generate';
import { createPaymentKeyPicks } from './payment-key-picks';
import { usePaymentKey } from './use-payment-key';

/** The values at the last render. */
let shown: ReturnType<typeof useCardOnScreen>;
/**
 * Returns undefined, because React would take any other value returned from the effect as its
 * cleanup.
 */
const keep = (value: typeof shown) => void (shown = value);

/**
 * Needs at least one card in the store, so the page has to initialize the workspaces before this
 * renders.
 */
function useCardOnScreen() {
  const { imageCards, keyPicks, frame } = useMediaEditor().stores;
  const card = useCards(imageCards)[0]!;
  const model = imageModelById(
    useStore(frame, ({ options }) => options.models),
    card.model,
  );
  const keys = usePaymentKey(keyPicks, card.id, model);
  const make = useImageCardGenerate({ cardId: card.id, model, keyId: keys.keyId });
  return { card, keys, make, cards: imageCards.getState() };
}

function Card() {
  const value = useCardOnScreen();
  // Without a dependency list, the effect runs after every render, so the variable does not fall
  // behind.
  useLayoutEffect(() => keep(value));
  return null;
}

function Page() {
  const http = useHttpClient();
  // The initializer keeps the same stores over later renders. New stores would lose the card and
  // its chosen key.
  const [context] = useState(() => {
    const frame = createMediaEditorStore();
    const notify = () => () => {};
    void loadMediaOptions({ http, frame, notify });
    const stores = { http, frame, notify, ...createImageMakingStores({ http, frame, notify }) };
    stores.imageCards.getState().initializeWorkspaces();
    // The hooks used here read only the stores, so the rest of the context is left out.
    return { stores } as unknown as MediaEditorContextValue;
  });
  return (
    <MediaEditorContext value={context}>
      <Card />
    </MediaEditorContext>
  );
}

test('generating sends a reduced picture and the chosen API key, and after changing the model a key must be chosen again', async () => {
  const { site } = await openApp({ app: Page, seed: ['mediaEditor'] });
  const pick = (model: string) => shown.cards.updateWorkspace(shown.card.id, { model });
  // Only the first read of the list fails. The one started by again below succeeds.
  await site.disturb({ path: usableCredentialsEndpoint.path, answer: { status: 500 }, times: 1 });
  await expect.poll(() => shown.make.isGenerating).toBe(false);
  // The card starts with a model that takes no key, so the list has not been requested yet.
  expect(await site.askedFor(usableCredentialsEndpoint)).toEqual([]);

  pick('practice-cutout');
  await expect.poll(() => shown.keys).toMatchObject({ needsKey: true, choices: { state: 'failed' } });
  // Holding the second read keeps the card in its waiting state long enough to check it.
  const slow = await site.hold(usableCredentialsEndpoint);
  if (shown.keys.choices.state === 'failed') shown.keys.choices.again?.();
  await expect.poll(() => shown.keys.isWaiting).toBe(true);
  // Only a card whose model takes an API key waits for the list.
  pick('practice-draw');
  await expect.poll(() => shown.keys).toMatchObject({ needsKey: false, isWaiting: false });
  pick('practice-cutout');
  await slow.release();
  await expect.poll(() => rowsOf(shown.keys.choices).length).toBe(1);
  shown.keys.pick('key-pictures');
  await expect.poll(() => shown.keys.keyId).toBe('key-pictures');

  const picture = await pictureFile('a.png', 'image/png', 3000, 1500);
  shown.cards.updateWorkspace(shown.card.id, { localPrompt: '山', localImages: [picture] });
  await expect.poll(() => shown.card.localPrompt).toBe('山');
  // The response is held so that the generating state can be seen before the result arrives.
  const held = await site.hold(makeImagesEndpoint);
  shown.make.generate();
  await held.arrived();
  await expect.poll(() => shown.make).toMatchObject({ isGenerating: true, progress: expect.any(Number) });
  await held.release();
  await expect.poll(() => shown.card.results.length).toBe(1);
  expect(shown.make).toMatchObject({ isGenerating: false, progress: 100 });
  await expect.poll(() => site.askedFor(makeImagesEndpoint)).toHaveLength(1);
  const [request] = await site.askedFor(makeImagesEndpoint);
  const body = request!.body as ImageMakeRequest;
  expect(body.credential_id).toBe('key-pictures');
  // The picture in the request is loaded again to measure it. The longer side shrinks from 3000 to
  // 1024, and the other in proportion: 1500 × 1024 / 3000 = 512.
  const sent = new Image();
  sent.src = body.subject_images[0]!;
  await sent.decode();
  expect([sent.naturalWidth, sent.naturalHeight]).toEqual([1024, 512]);

  pick('practice-draw');
  await expect.poll(() => shown.keys.needsKey).toBe(false);
  pick('practice-cutout');
  // The key chosen earlier is forgotten by the change of model, but the list is still loaded, so
  // nothing waits.
  await expect.poll(() => shown.keys).toMatchObject({ needsKey: true, keyId: null, isWaiting: false });
  // These are the failed read and its repeat. Changing the model back and forth adds no third one.
  await expect.poll(() => site.askedFor(usableCredentialsEndpoint)).toHaveLength(2);
});

test('a list of keys that could not be read is read again, also beside a card that takes no key', async () => {
  let keys: ReturnType<typeof usePaymentKey>;
  const keep = (value: typeof keys) => void (keys = value);
  function KeyOfCard({ id, credentialKind }: { id: string; credentialKind: string | null }) {
    // Each card gets picks of its own, so the two share only the list of keys.
    const [picks] = useState(createPaymentKeyPicks);
    const value = usePaymentKey(picks, id, { id: 'model', credentialKind });
    useLayoutEffect(() => {
      // Only the card that takes a key is recorded. Otherwise the second card would overwrite its
      // values.
      if (credentialKind) keep(value);
    });
    return null;
  }
  const { site } = await openApp({
    app: () => (
      <>
        <KeyOfCard id="with" credentialKind="gemini" />
        <KeyOfCard id="without" credentialKind={null} />
      </>
    ),
    seed: ['mediaEditor'],
    // The card with a key asks for the list as soon as it is shown, so the failure cannot wait
    // until openApp has returned.
    prepare: (site) =>
      site.disturb({ path: usableCredentialsEndpoint.path, answer: { status: 500 }, times: 1 }),
  });
  await expect.poll(() => keys.choices.state).toBe('failed');
  keys!.pick('key-pictures');
  // Without the list, the card pays with points, as its select says.
  await expect.poll(() => keys.keyId).toBe(null);
  if (keys!.choices.state === 'failed') keys!.choices.again?.();
  await expect.poll(() => keys.choices.state).toBe('loaded');
  // The failed read and one repeat make two, so the card that takes no key causes no request of
  // its own.
  expect(await site.askedFor(usableCredentialsEndpoint)).toHaveLength(2);
});
