/*
 * Draws the selects of a card according to what its model offers. The values come mostly from
 * `shown`, which the caller works out from the card and the model. A pick is written to the card
 * in the store, and the new value comes back through the props. Settings that the model lacks are
 * left out, and the remaining fields widen to fill the two-column grids.
 */
import type { ImageCard } from '@velmora/core/media-editor/image-workspace/image-card';
import {
  COUNT_LABEL,
  COUNT_NOTE,
  GENERATE_COUNTS,
  MODEL_LABEL,
  MODELS_LOADING,
} from '@velmora/core/media-editor/image-workspace/make-setting-words';
import type { ShownMakeSettings } from '@velmora/core/media-editor/image-workspace/make-settings';
import { describedOptions, type ImageModel } from '@velmora/core/media-editor/media-models';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import type { PaymentKey } from '@velmora/hooks/media-editor/make/use-payment-key';
import { PaymentKeySelect } from '../card/payment-key-select';
import { SettingField } from '../card/setting-field';

export interface MakeSettingsProps {
  card: ImageCard;
  /** The model that is shown. If the site no longer lists the model of the card, it is the first of the list. */
  model: ImageModel;
  /**
   * Empty while the models are being read. The model select then shows its placeholder.
   */
  models: readonly ImageModel[];
  /**
   * What the selects display, which can differ from what the card stores. If the card holds 4:3
   * and the model does not offer it, the model's first aspect ratio stands here.
   */
  shown: ShownMakeSettings;
  keys: PaymentKey;
  disabled: boolean;
}

/** The selects of a card. If the model lacks a setting, the next one takes its place. */
export function MakeSettings({ card, model, models, shown, keys, disabled }: MakeSettingsProps) {
  const { updateWorkspace } = useMediaEditor().stores.imageCards.getState();
  // Passes on just the changed field. Picking a model therefore leaves the aspect ratio and
  // quality unmentioned, and `shown` settles what fits the new model. The handlers convert with
  // `String` or `Number` first, because a picked value does not have the exact type of its field.
  const write = (change: Partial<ImageCard>) => updateWorkspace(card.id, change);
  // Also decides the width of the count select: without a fineness beside it, it takes both
  // columns.
  const hasFineness = model.openAiQualities.length > 0;
  const hasFormat = model.outputFormats.length > 0;
  // Tells whether the output format begins a new row of the grid. After 0 or 2 fields it does, and
  // it spans both columns unless the background sits beside it. After 1 field it fills the second
  // column, and a background then has the next row to itself, so that one spans both.
  const startsRow = shown.fieldsBeforeFormat % 2 === 0;

  // `model` is present even when `models` is empty, so the model select gets null in that case;
  // the id would hide the loading text. The second grid is dropped if it would hold no field,
  // since an empty one would still be a child in the layout.
  return (
    <>
      <SettingField
        title={MODEL_LABEL}
        value={models.length > 0 ? model.id : null}
        options={describedOptions(models)}
        placeholder={MODELS_LOADING}
        disabled={disabled}
        onPick={(id) => write({ model: String(id) })}
      />
      {keys.needsKey && <PaymentKeySelect keys={keys} disabled={disabled} />}
      <div className="grid grid-cols-2 gap-x-2 gap-y-3">
        {hasFineness && (
          <SettingField
            title="生成精細度"
            value={shown.openAiQuality?.value}
            options={model.openAiQualities}
            disabled={disabled}
            onPick={(value) => write({ openAiQuality: String(value) })}
          />
        )}
        <SettingField
          title={COUNT_LABEL}
          value={card.generateCount}
          options={GENERATE_COUNTS}
          note={COUNT_NOTE}
          disabled={disabled}
          className={hasFineness ? undefined : 'col-span-2'}
          onPick={(value) => write({ generateCount: Number(value) })}
        />
      </div>
      {(shown.fieldsBeforeFormat > 0 || hasFormat) && (
        <div className="grid grid-cols-2 gap-x-2 gap-y-3">
          {model.aspectRatios.length > 0 && (
            <SettingField
              title="比例"
              value={shown.aspectRatio?.value}
              options={model.aspectRatios}
              disabled={disabled}
              onPick={(value) => write({ aspectRatio: String(value) })}
            />
          )}
          {model.qualities.length > 0 && (
            <SettingField
              title="圖片品質"
              value={shown.quality?.value}
              options={model.qualities}
              disabled={disabled}
              onPick={(value) => write({ quality: String(value) })}
            />
          )}
          {hasFormat && (
            <SettingField
              title="輸出格式"
              value={shown.outputFormat?.value}
              options={model.outputFormats}
              disabled={disabled}
              className={startsRow && !shown.showsBackground ? 'col-span-2' : undefined}
              onPick={(value) => write({ outputFormat: String(value) })}
            />
          )}
          {shown.showsBackground && (
            <SettingField
              title="背景"
              value={shown.background?.value}
              options={model.backgrounds}
              disabled={disabled}
              className={startsRow ? undefined : 'col-span-2'}
              onPick={(value) => write({ background: String(value) })}
            />
          )}
        </div>
      )}
    </>
  );
}
