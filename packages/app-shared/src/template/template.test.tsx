/*
 * Browser tests for picking, rating, reporting and blocking on template cards, and for the card
 * that names an item's source. Two small apps mount the parts: `Picker` joins the card picker with
 * the menu actions, and `Source` joins the source card with a sync. The tests steer the site with
 * `hold`, to look at the page while a request waits, and with `disturb`, to make an answer fail.
 * They then check the page and, in some cases, the requests sent or the stored rows.
 */
import { useQuery } from '@tanstack/react-query';
import {
  readAgentSkills,
  readSharedSkillTemplates,
  skillEndpoints,
  syncAgentSkillFromTemplate,
} from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { blockEndpoints } from '@velmora/core/conversation/blocks/person-block-requests';
import { readOf } from '@velmora/core/async/read';
import { reportSharedTemplate } from '@velmora/core/report/report-requests';
import { TEMPLATE_CARDS_ROOT } from '@velmora/core/template/template-cards';
import { templateRatingEndpoint } from '@velmora/core/template/template-rating';
import { templateSyncQuestion } from '@velmora/core/template/template-sync';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useTemplateSync } from '@velmora/hooks/template/use-template-sync';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { SHARED_SKILLS } from '@velmora/test-kit/site/shared-skills';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { TemplateCardPicker } from './template-card-picker';
import { TemplateSourceCard } from './template-source-card';
import { useTemplateCardActions } from './use-template-card-actions';

/**
 * The query in `Picker` and the components under test get the same key, so they work on the same
 * cached cards.
 */
const cardsKey = [...TEMPLATE_CARDS_ROOT, 'skill'];
/**
 * The ids follow from `testPrefix="new"` in `Picker`: `hook('name')` finds `new-template-name`.
 */
const hook = (name: string) => screen.getByTestId(`new-template-${name}`);
const names = () =>
  hook('name')
    .elements()
    .map((name) => name.textContent);
/**
 * `exact` is needed because some labels contain others: 封鎖 is part of 也封鎖這個人, and 同步 is part of
 * 已同步.
 */
const press = (name: string) => screen.getByRole('button', { name, exact: true }).click();

function Picker() {
  const http = useHttpClient();
  const cards = useQuery({
    queryKey: cardsKey,
    queryFn: async () => (await readSharedSkillTemplates(http)).data,
  });
  const [pickedId, pick] = useState<string | null>(null);
  const [blocked, setBlocked] = useState('');
  const { rowsOf, dialogs } = useTemplateCardActions(setBlocked, (id, body) =>
    reportSharedTemplate(http, id, body),
  );
  return (
    <main>
      <TemplateCardPicker
        cards={readOf(cards, '')}
        cardsKey={cardsKey}
        pickedId={pickedId}
        onPick={({ id }) => pick(id)}
        menuRowsOf={rowsOf}
        testPrefix="new"
      />
      <p data-test="blocked">{blocked}</p>
      {dialogs}
    </main>
  );
}

test('a rating is shown at once, picks nothing, is undone after an error, and is kept during a search', async () => {
  const { site } = await openApp({ app: Picker, seed: ['roles'], data: SHARED_SKILLS });
  const numbers = hook('numbers').first();
  // Holds the answer to the rating, so that the next checks see what the page shows before the
  // site has replied.
  const held = await site.hold(templateRatingEndpoint);
  await press('好評');
  // This press comes while the first rating still waits, and it sends nothing: the requests listed
  // below are just 'good' and the later null.
  await press('差評');
  await expect.element(numbers).toHaveTextContent('好評率 100% · 採用 1 次 · 更新於 2026-07-01');
  // The rating buttons lie over the card, so this shows that pressing them did not pick it.
  await expect.element(hook('card').first()).toHaveAttribute('aria-pressed', 'false');
  await expectAccessible();
  // The search takes the card off the page while its rating is still being sent. When the card is
  // back after the answer, the good rating must still be marked.
  await hook('search').fill('沒有這種');
  await expect.element(hook('no-match')).toBeVisible();
  await held.arrived();
  await held.release();
  await hook('search').fill('WEEK');
  await expect.element(hook('rate-good')).toHaveAttribute('aria-pressed', 'true');

  // From here a PUT is answered with 500. Pressing the marked rating again asks to remove it, sent
  // as null, and after the error the numbers must be back at 100%.
  await site.disturb({ method: 'PUT', answer: { status: 500 } });
  await press('好評');
  await expect.element(screen.getByText('評價沒有送出，請再試一次。')).toBeVisible();
  await expect.element(numbers).toHaveTextContent('好評率 100%');
  expect((await site.askedFor(templateRatingEndpoint)).map(({ body }) => body)).toEqual([
    { rating: 'good' },
    { rating: null },
  ]);
  // One request for the list in the whole test: neither the rating nor its failure loads the cards
  // again.
  await expect.poll(() => site.askedFor(skillEndpoints.templates)).toHaveLength(1);
});

test('a card of somebody else can be reported, and its owner blocked', async () => {
  const { site } = await openApp({ app: Picker, seed: ['roles'], data: SHARED_SKILLS });
  await expect.poll(names).toEqual(['Weekly 週報', '盤點', '會議紀錄']);
  // Three cards but two menus, since a card that may not be reported gets no rows and so no
  // button.
  await expect.element(hook('more')).toHaveLength(2);

  await hook('more').nth(1).click();
  await screen.getByRole('menuitem', { name: '檢舉' }).click();
  await screen.getByRole('radio').first().click();
  await press('送出檢舉');
  // Just one block request fails, so that the later attempt from the menu can succeed.
  await site.disturb({ path: blockEndpoints.block.path, times: 1, answer: { status: 500 } });
  await press('也封鎖這個人');
  await press('封鎖');
  const question = screen.getByTestId('template-block-question');
  await expect.element(question).toHaveTextContent(/封鎖 吳思穎？.*無法封鎖，請稍後再試。/);
  await press('取消');

  // This time the question is opened from the menu and not from the report dialog, and the error
  // of the attempt before must be gone.
  await hook('more').nth(1).click();
  await screen.getByRole('menuitem', { name: '封鎖 吳思穎' }).click();
  await expect.element(question).not.toHaveTextContent('無法封鎖');
  await press('封鎖');
  await expect.element(screen.getByTestId('blocked')).toHaveTextContent('wu');
  await expect.poll(names).toEqual(['Weekly 週報', '會議紀錄']);
});

function Source() {
  const http = useHttpClient();
  const { data, refetch } = useQuery({
    queryKey: ['skill'],
    queryFn: async () => (await readAgentSkills(http)).data.find(({ id }) => id === 'my-report'),
  });
  // The second function reads the skill again, which gives the card a fresh `template_source` and
  // so lets the button change to 已同步.
  const view = useTemplateSync(
    (client) => syncAgentSkillFromTemplate(client, 'my-report'),
    () => void refetch(),
  );
  const sync = { view, question: templateSyncQuestion('要同步嗎？', true) };
  return (
    <main>
      {data?.template_source && (
        <TemplateSourceCard source={data.template_source} cardsKey={cardsKey} sync={sync} />
      )}
    </main>
  );
}

test('the question before a sync stays open while the sync runs and after an error, and 已同步 is shown at the end', async () => {
  const { site } = await openApp({ app: Source, seed: ['roles'], data: SHARED_SKILLS });
  const question = screen.getByTestId('template-sync-question');
  const confirm = screen.getByTestId('template-sync-confirm');
  await press('同步');
  await expect.element(question).toHaveTextContent('要同步嗎？表單裡還沒儲存的改動也會被換掉。');
  // Fails once, so the second confirm can go through from the question that stayed open.
  await site.disturb({ path: skillEndpoints.templateSync.path, times: 1, answer: { status: 500 } });
  await confirm.click();
  await expect.element(question).toHaveTextContent('同步失敗，請再試一次。');

  // The sync is held so that Escape is pressed while it runs. The confirm button must then still
  // be there, but disabled.
  const held = await site.hold(skillEndpoints.templateSync);
  await confirm.click();
  await held.arrived();
  await userEvent.keyboard('{Escape}');
  await expect.element(confirm).toBeDisabled();
  await held.release();
  await expect.element(screen.getByRole('button', { name: '已同步' })).toBeDisabled();
  // The stored prompt is checked too, because the label alone would not show that the content was
  // replaced.
  expect((await site.tables.agentSkills.get('my-report'))?.words.prompt).toBe('整理一週的進度');
});

test('a template that is no longer shared shows its name and says so', async () => {
  await openApp({
    app: Source,
    seed: ['roles'],
    data: SHARED_SKILLS,
    async prepare(site) {
      // Turns sharing off in the stored listing, so that the source is read as no longer shared.
      const listing = await site.tables.templateListings.find({ templateId: 'report' });
      await site.tables.templateListings.patch(listing!.id, { isShared: false });
    },
  });
  // The anchors make the pattern cover the whole text, so an owner, numbers or a sync button would
  // fail the test.
  await expect
    .element(screen.getByTestId('template-source'))
    .toHaveTextContent(/^範本來源Weekly 週報已停止分享$/);
});
