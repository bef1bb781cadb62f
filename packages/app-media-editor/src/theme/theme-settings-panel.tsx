/*
 * Shows the selected theme as a form and passes each change straight to the theme store. The
 * values on screen come from the `theme` prop, not from local state, so an edit becomes visible
 * when the store gives the parent a new theme. The chosen model decides which further fields
 * exist: the ratio, the quality and the number of reference pictures. Entering the panel from
 * outside makes the store read the themes again before the person changes anything.
 */
import type { PickerOption } from '@velmora/core/form/picker-option';
import { describedOptions, imageModelById } from '@velmora/core/media-editor/media-models';
import { MODELS_LOADING } from '@velmora/core/media-editor/image-workspace/make-setting-words';
import { pickedChoice } from '@velmora/core/media-editor/picked-choice';
import { type StyleTheme, themePermissionsAddress } from '@velmora/core/media-editor/theme/style-theme';
import {
  THEME_MODEL_LABEL,
  THEME_NAME_LABEL,
  THEME_NAME_PLACEHOLDER,
  THEME_PROMPT_LABEL,
  THEME_PROMPT_PLACEHOLDER,
  THEME_SETTINGS_TITLE,
} from '@velmora/core/media-editor/theme/theme-words';
import { writeInOnceDrawn } from '@velmora/core/web/first-box';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { themePicturesKey } from '@velmora/hooks/media-editor/image-workspace/pending-pictures';
import { usePendingTiles } from '@velmora/hooks/media-editor/image-workspace/use-card-pictures';
import { usePictureWork } from '@velmora/hooks/platform/platform-context';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { type FocusEvent, useId } from 'react';
import { useStore } from 'zustand';
import { SaveState } from './save-state';
import { ThemeReferencePictures } from './theme-reference-pictures';

export interface ThemeSettingsPanelProps {
  /** Must be the selected theme, because most functions of the store change that one. */
  theme: StyleTheme;
  /**
   * Disables the inputs and hides the save state, but leaves the permissions button alone, which
   * depends only on whether there is an address.
   */
  readOnly: boolean;
  /**
   * Receives the address that was current at the click; the window itself is drawn by the parent.
   */
  onOpenPermissions(address: string): void;
}

/** The 主題設定 panel. Each change goes to the store, which saves the theme after a pause. */
export function ThemeSettingsPanel({ theme, readOnly, onOpenPermissions }: ThemeSettingsPanelProps) {
  const { frame, themes, pendingPictures } = useMediaEditor().stores;
  const models = useStore(frame, ({ options }) => options.models);
  // The key contains the theme's id, so pictures still on their way to one theme are not drawn as
  // tiles of another.
  const pendingTiles = usePendingTiles(pendingPictures, themePicturesKey(theme.id));
  // Handed to the store with each pick of pictures, because the platform's converter is reached
  // through a hook, which the store's functions cannot call themselves.
  const { convertHeic } = usePictureWork();
  // Takes the store's functions without subscribing to it. Use it only for calls: data read from
  // this snapshot would not redraw the panel when it changes.
  const edit = themes.getState();
  // The fields below read `model.aspectRatios` and `model.qualities` without a check, so this must
  // yield a model even while `models` is still empty. That fallback must not look like a choice,
  // which is why the model select gets `undefined` as its value until the list has arrived and
  // shows the loading placeholder.
  const model = imageModelById(models, theme.model);
  // `null` means that there is no address to open, and then the button is left out.
  const permissions = themePermissionsAddress(theme);
  const nameId = useId();
  const promptId = useId();

  // Holds what the three selects share, so that `readOnly` applies to them alike. `value` may be
  // `undefined`, which happens when `pickedChoice` finds nothing for the theme's ratio or quality.
  const select = (label: string, options: readonly PickerOption[], value: string | undefined) => ({
    'aria-label': label,
    options,
    value,
    disabled: readOnly,
  });

  /** Before the person edits the theme, newer changes by colleagues must be read, because the save would undo them. */
  const readAgainOnEntry = ({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>) => {
    // React's focus event bubbles, so this runs for each input inside the section. `relatedTarget`
    // is the element that loses the focus: going from the name to the prompt finds it inside and
    // reads nothing, while coming from the theme list reads once. It is `null` when the focus
    // comes from no element of the page, and `contains(null)` is false, so that counts as entering
    // too.
    if (!currentTarget.contains(relatedTarget)) void edit.loadAgain();
  };

  // The selects skip `null`, so clearing one leaves the theme as it was, whereas an emptied name
  // is written as an empty text. `rename` is given the id of the theme; the other edits go to
  // whichever theme is selected in the store.
  return (
    <section
      data-test="theme-settings-panel"
      onFocus={readAgainOnEntry}
      className="flex flex-col gap-4 rounded-xl border border-line bg-surface-2 p-4 shadow-sm"
    >
      <header role="none" className="flex min-h-8 items-center gap-3">
        <h2 className="mr-auto font-semibold">{THEME_SETTINGS_TITLE}</h2>
        {!readOnly && <SaveState theme={theme} />}
        {permissions !== null && (
          <Tooltip content="權限">
            <Button
              variant="quiet"
              size="toolbar"
              data-test="theme-permissions-button"
              onClick={() => onOpenPermissions(permissions)}
            >
              <Icon name="lock" />
              權限
            </Button>
          </Tooltip>
        )}
      </header>
      <Label label={THEME_NAME_LABEL} htmlFor={nameId} size="xs">
        <div className="flex flex-wrap gap-2">
          <div className="min-w-40 grow basis-40">
            <TextInput
              ref={writeInOnceDrawn}
              id={nameId}
              value={theme.name}
              placeholder={THEME_NAME_PLACEHOLDER}
              disabled={readOnly}
              onChange={(name) => edit.rename(theme.id, String(name ?? ''))}
            />
          </div>
          <div className="w-44">
            <SelectGroup
              {...select(
                THEME_MODEL_LABEL,
                describedOptions(models),
                models.length > 0 ? model.id : undefined,
              )}
              placeholder={MODELS_LOADING}
              onChange={(value) => value !== null && edit.changeModel(String(value))}
            />
          </div>
          {model.aspectRatios.length > 0 && (
            <div className="w-24">
              <SelectGroup
                {...select(
                  '比例',
                  model.aspectRatios,
                  pickedChoice(model.aspectRatios, theme.aspectRatio)?.value,
                )}
                onChange={(value) => value !== null && edit.changeAspectRatio(String(value))}
              />
            </div>
          )}
          {model.qualities.length > 0 && (
            <div className="w-24">
              <SelectGroup
                {...select('畫質', model.qualities, pickedChoice(model.qualities, theme.quality)?.value)}
                onChange={(value) => value !== null && edit.changeQuality(String(value))}
              />
            </div>
          )}
        </div>
      </Label>
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-2">
        <Label label={THEME_PROMPT_LABEL} htmlFor={promptId} size="xs">
          <Textarea
            id={promptId}
            value={theme.prompt}
            placeholder={THEME_PROMPT_PLACEHOLDER}
            disabled={readOnly}
            className="h-40 resize-none"
            onChange={edit.changePrompt}
          />
        </Label>
        <ThemeReferencePictures
          theme={theme}
          maxImages={model.maxImages}
          pendingTiles={pendingTiles}
          readOnly={readOnly}
          onLocalPicturesChange={edit.changeLocalPictures}
          onServerPicturesChange={edit.changeServerPictures}
          onPicturesPicked={(picks) => edit.receivePictures(picks, convertHeic)}
        />
      </div>
    </section>
  );
}
