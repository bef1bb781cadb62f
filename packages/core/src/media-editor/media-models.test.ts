/*
 * Checks how the site's options become the editor's model lists, and which entry is chosen for an
 * id. Both tests share one fixture that goes through the schema first, so the expected defaults
 * come partly from parsing and partly from the mapping functions.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { defaultModelId, imageModelById, imageModelsOf, videoModeById, videoModelsOf } from './media-models';
import { mediaOptionsShape } from './theme/theme-options';

/**
 * An entry without `value` must not fail the whole parse: the first test expects it to be dropped.
 * The null `durations` falls back to an empty list.
 */
const options = v.parse(mediaOptionsShape, {
  models: [
    { value: 'a', label: 'A', takes_openai_quality: true, credential_kind: 'pixel' },
    { value: 'b', label: 'B', output_formats: [{ label: 'PNG', value: 'png', takes_background: true }] },
    { label: 'no id' },
  ],
  openai_qualities: [{ label: '中', value: 'medium' }],
  video_models: [{ value: 'v', label: 'V', durations: null }],
  video_modes: [],
});

test('missing properties of a model count as empty', () => {
  const [a, b, ...others] = imageModelsOf(options);
  expect(others).toEqual([]);
  expect([a!.openAiQualities.length, a!.credentialKind]).toEqual([1, 'pixel']);
  // B does not take the shared quality list, so it gets none of its one entry.
  expect([b!.openAiQualities.length, b!.credentialKind]).toEqual([0, null]);
  expect(b!.outputFormats).toEqual([{ label: 'PNG', value: 'png', takesBackground: true }]);
  expect(videoModelsOf(options)[0]).toMatchObject({ durations: [], takesSound: false, credentialKind: null });
});

test('a withdrawn model is replaced by the first one, and an empty list by a placeholder', () => {
  const models = imageModelsOf(options);
  // No model has the id `gone`, so the first one, `a`, is used.
  expect([imageModelById(models, 'gone').id, imageModelById(models, 'b').id]).toEqual(['a', 'b']);
  expect([imageModelById([], 'a').label, defaultModelId([])]).toEqual(['載入中...', '']);
  expect(videoModeById([], '')).toMatchObject({ id: 'text-to-video', label: '載入中...' });
});
