/*
 * Checks the project instructions on their way from the form to the site. The first test runs the
 * inline form store, the save function and the practice site together, and edits the form while a
 * request is held. The second checks the rules for length and editing without a site.
 */
import {
  aiAgentSettingsEndpoints,
  readAiAgentProjectSettings,
} from '@velmora/core/settings/project/ai-agent/ai-agent-settings';
import {
  canTypeInstructions,
  instructionsMaySave,
  projectInstructionsFormOf,
  remainingCharacters,
  remainingCharactersLine,
} from '@velmora/core/settings/project/ai-agent/project-instructions';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { MARKET } from '../../../../../../practice-site/src/features/projects/seed';
import { createInlineFormStore } from '../../../form/inline-form-store';
import { createWorkspaceQueryClient } from '../../../platform/workspace-query-client';
import { aiAgentProjectSettingsSave } from './ai-agent-settings-query';

test('the instructions are sent as typed, and a sentence written during the save is kept', async () => {
  const { site, http } = await openSite({ as: 'chen', seeds: ['projects'] });
  const cache = createWorkspaceQueryClient();
  const save = aiAgentProjectSettingsSave(http, cache, MARKET.project);
  const { getState: now } = createInlineFormStore({
    formOf: projectInstructionsFormOf,
    first: await readAiAgentProjectSettings(http, MARKET.project),
  });
  now().edit({ ...now().form!, text: ' 先說結論。\n', enabled: false });
  // Holding the request makes a gap in which the next edit lands while the save is still under
  // way.
  const held = site.hold(aiAgentSettingsEndpoints.save);
  const saving = now().save(save);
  await held.arrived();
  now().edit({ ...now().form!, text: ' 先說結論。\n再說理由。' });
  held.release();
  await saving;
  expect(site.tables.projects.get(MARKET.project)).toMatchObject({
    instructions: ' 先說結論。\n',
    usesInstructions: false,
  });
  // The site has the text from the start of the save, but the form keeps the later one instead of
  // taking over the answer.
  expect(now().form?.text).toBe(' 先說結論。\n再說理由。');
  // Saves the later text as well, so the form has no unsaved text when the other window writes.
  await now().save(save);
  site.tables.projects.patch(MARKET.project, { instructions: '另一個視窗寫的。' });
  // Only the switch differs from the opened settings, so the answer brings the text of the other
  // window into the form.
  now().edit({ ...now().form!, enabled: true });
  await now().save(save);
  expect(now().form).toMatchObject({ text: '另一個視窗寫的。', enabled: true });

  const { http: other } = await openSite({ as: 'wu', seeds: ['projects'] });
  const asRead = await readAiAgentProjectSettings(other, MARKET.project);
  expect(asRead).toMatchObject({ can_edit: false, project_instructions: expect.stringContaining('敬語') });
  // The empty text differs from the one that was read, so there is a change to send, and the site
  // refuses it for this account.
  await expect(
    aiAgentProjectSettingsSave(
      other,
      cache,
      MARKET.project,
    )({
      ...projectInstructionsFormOf(asRead),
      text: '',
    }),
  ).rejects.toMatchObject({ status: 403 });
});

test('instructions that are too long cannot be saved, and those that are switched off cannot be edited', () => {
  // The length counts UTF-16 units: 1 for the character and 2 for the emoji, so 10 - 3 leaves 7.
  expect(remainingCharacters('好👍', 10)).toBe(7);
  expect(remainingCharactersLine(-2, 10)).toBe('還可以打 -2 個字（最多 10）');
  const saving = { canEdit: true, saving: false, maxLength: 10 };
  // The limit itself is still allowed: 10 of 10 characters may be saved, 11 may not.
  expect(instructionsMaySave({ ...saving, text: '字'.repeat(10) })).toBe(true);
  expect(instructionsMaySave({ ...saving, text: '字'.repeat(11) })).toBe(false);
  expect([canTypeInstructions(true, false), canTypeInstructions(false, true)]).toEqual([false, false]);
});
