/*
 * Draws the settings of a clip in two groups that both write to the store of the video cards. Mode
 * and model go through `changeMode` and `changeModel`, which also get the store of pending
 * pictures, whereas ratio, length, resolution and sound are plain changes to the card's own
 * fields. What the second group offers depends on the model that the parent passes in. Neither
 * group keeps state of its own, so a pick shows up when the parent passes the changed card.
 */
import { describedOptions, type VideoMode, type VideoModel } from '@velmora/core/media-editor/media-models';
import { pickedChoice } from '@velmora/core/media-editor/picked-choice';
import type { VideoCard } from '@velmora/core/media-editor/video-workspace/video-card';
import {
  VIDEO_MODE_LABEL,
  VIDEO_MODEL_LABEL,
  VIDEO_OPTIONS_LOADING,
  VIDEO_RATIO_LABEL,
} from '@velmora/core/media-editor/video-workspace/video-card-words';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import type { PaymentKey } from '@velmora/hooks/media-editor/make/use-payment-key';
import { changeMode, changeModel } from '@velmora/hooks/media-editor/video-workspace/pending-frames';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { PaymentKeySelect } from '../card/payment-key-select';
import { SettingField } from '../card/setting-field';

export interface ClipModelSettingsProps {
  /**
   * Changes are written to this card's id. The values shown for mode and model come from the props
   * below, which can differ from what the card stores.
   */
  card: VideoCard;
  /**
   * The mode that is shown. If the site no longer lists the mode or model of the card, the first of the list is shown.
   */
  mode: VideoMode;
  model: VideoModel;
  /**
   * May be empty while the options are loading. The select then gets `null` and a placeholder, so
   * that the fallback in `mode` does not look like a choice.
   */
  modes: readonly VideoMode[];
  models: readonly VideoModel[];
  /**
   * Decides by `needsKey` whether the person has to choose a payment at all.
   */
  keys: PaymentKey;
  disabled: boolean;
}

/** Chooses the mode, the model and the payment for a clip. */
export function ClipModelSettings({
  card,
  mode,
  model,
  modes,
  models,
  keys,
  disabled,
}: ClipModelSettingsProps) {
  // Both stores are needed together, because the helpers for mode and model work on the card and
  // on its pending pictures. Writing `mode` or `model` straight to the card would bypass the
  // second part.
  const { videoCards: cards, pendingPictures: pending } = useMediaEditor().stores;
  return (
    <>
      <SettingField
        title={VIDEO_MODE_LABEL}
        value={modes.length > 0 ? mode.id : null}
        options={describedOptions(modes)}
        placeholder={VIDEO_OPTIONS_LOADING}
        disabled={disabled}
        onPick={(id) => changeMode({ cards, pending }, card.id, String(id))}
      />
      <SettingField
        title={VIDEO_MODEL_LABEL}
        value={models.length > 0 ? model.id : null}
        options={describedOptions(models)}
        placeholder={VIDEO_OPTIONS_LOADING}
        disabled={disabled}
        onPick={(id) => changeModel({ cards, pending }, card.id, String(id), models)}
      />
      {keys.needsKey && <PaymentKeySelect keys={keys} disabled={disabled} />}
    </>
  );
}

export interface ClipShapeSettingsProps {
  card: VideoCard;
  /**
   * Its lists decide which fields exist: an empty list of durations or resolutions removes that
   * field.
   */
  model: VideoModel;
  disabled: boolean;
}

/** Chooses the settings of the clip that the model offers. */
export function ClipShapeSettings({ card, model, disabled }: ClipShapeSettingsProps) {
  // Only the function is taken, without a subscription; the values to show come from the `card`
  // prop.
  const { update } = useMediaEditor().stores.videoCards.getState();
  // Each field passes just its own key, so a pick of the length leaves ratio, resolution and sound
  // untouched.
  const write = (change: Partial<VideoCard>) => update(card.id, change);
  // The ratio is drawn even if the model lists none, with the card's stored ratio as placeholder
  // when no choice matches. Ratio, length and resolution make three fields, so the third spans
  // both columns; with sound as a fourth, the two rows are even.
  return (
    // If the last field has no neighbour, it fills the whole row.
    <div className="grid grid-cols-2 gap-x-2 gap-y-3 *:last:odd:col-span-2">
      <SettingField
        title={VIDEO_RATIO_LABEL}
        value={pickedChoice(model.aspectRatios, card.aspectRatio)?.value}
        options={model.aspectRatios}
        placeholder={card.aspectRatio}
        disabled={disabled}
        onPick={(value) => write({ aspectRatio: String(value) })}
      />
      {model.durations.length > 0 && (
        <SettingField
          title="長度"
          value={pickedChoice(model.durations, card.duration)?.value}
          options={model.durations}
          disabled={disabled}
          onPick={(value) => write({ duration: String(value) })}
        />
      )}
      {model.resolutions.length > 0 && (
        <SettingField
          title="解析度"
          value={pickedChoice(model.resolutions, card.resolution)?.value}
          options={model.resolutions}
          disabled={disabled}
          onPick={(value) => write({ resolution: String(value) })}
        />
      )}
      {model.takesSound && (
        <CheckRow
          checked={card.sound}
          disabled={disabled}
          className="self-end"
          onCheckedChange={(sound) => write({ sound })}
        >
          生成聲音
        </CheckRow>
      )}
    </div>
  );
}
