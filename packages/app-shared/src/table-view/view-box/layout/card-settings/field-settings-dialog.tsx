/*
 * Edits a copy of one field's view settings in a window and hands the whole copy to `onApply` when
 * 套用 is pressed. The controls write into the held copy through `withCardSetting`, while
 * `card.settings` stays untouched as the baseline for the unsaved mark and for telling whether the
 * default value was changed. Applying first looks for a reason to refuse, and passes the settings
 * on only if there is none. The window does not close itself after that, so the parent has to
 * remove it.
 */
import { misfitLineOf } from '@velmora/core/custom-table/field-layout/fitting-default';
import { takesSetting, withCardSetting } from '@velmora/core/custom-table/field-layout/card-settings';
import type { CardSettings } from '@velmora/core/custom-table/field-layout/field-layout';
import { awaitsBlocks } from '@velmora/core/web/document/late-blocks';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { settingsCardOfItem, type FieldLayoutCard } from '@velmora/core/table-view/field-layout/layout-list';
import { CARD_SETTINGS_WORDS, cardSettingsTitle } from '@velmora/core/table-view/field-layout/layout-words';
import { fieldLabelOf } from '@velmora/core/table-view/picks/pickable-fields';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import { useRef, useState } from 'react';
import { SettingSwitch } from '../../setting-switch';
import { AffixSettings } from './affix-settings';
import { DefaultFilterSetting, DefaultFilterSwitch } from './default-filter-setting';
import { DefaultValueSetting } from './default-value-setting';

/**
 * The rail has a single tab, so its value is fixed at 'settings' below and its change handler does
 * nothing. A second tab would need a state for the chosen one.
 */
const TABS = [{ value: 'settings', label: CARD_SETTINGS_WORDS.tab }] as const;

export interface FieldSettingsDialogProps {
  card: FieldLayoutCard;
  /** The table of the view. Its people can be picked in a 人員 field. */
  tableId: string;
  /** Called with all settings of the field. */
  onApply: (settings: CardSettings) => void;
  onClose: () => void;
}

/** The settings of one field in a view. They are only saved with the view. */
export function FieldSettingsDialog({ card, tableId, onApply, onClose }: FieldSettingsDialogProps) {
  // The card's settings are read on the first render only, so a later change of `card` does not
  // reach the held copy. For another field the component must be mounted anew, which the layout
  // panel does by using the field's key as the React key.
  const [settings, setSettings] = useState(card.settings);
  const body = useRef<HTMLDivElement>(null);
  const { builtin, field } = card;
  // The reason why the last press of 套用 was refused, shown in the footer. Null shows nothing.
  const [refusal, setRefusal] = useState<string | null>(null);
  // A picture is added to the settings after its upload, and would be lost if the window closed before that.
  const refusalNow = () => {
    // This is asked at the moment of the press, from the elements that are on the page then,
    // because `settings` does not yet know of a picture that is still uploading.
    if (awaitsBlocks(body.current)) return CARD_SETTINGS_WORDS.uploading;
    const { default_value: value } = settings;
    // Only a changed default value is checked, so an old one that no longer fits does not block a
    // change of the other settings. The comparison is by identity: an equal list in a new array
    // counts as changed and is checked again. A card without a `field` has nothing to check
    // against and passes.
    return field && value !== card.settings.default_value ? misfitLineOf(field, value) : null;
  };
  // The reason is stored even when it is null, which removes the line of an earlier refusal.
  const apply = () => {
    const reason = refusalNow();
    setRefusal(reason);
    if (reason === null) onApply(settings);
  };
  // Decides which sections are drawn. A setting that the card does not take has no section, but a
  // value already held for it is still passed to `onApply`.
  const takes = (key: Parameters<typeof takesSetting>[0]) => takesSetting(key, settingsCardOfItem(card));
  // Makes the change handler for one setting. It starts from the latest held settings and not from
  // those of the last render, so two changes in quick succession are both kept. The refusal is
  // cleared because it may no longer be true after the change.
  const changerOf = (key: Parameters<typeof takesSetting>[0]) => (value: unknown) => {
    setRefusal(null);
    setSettings((held) => withCardSetting(held, key, value));
  };

  // Prefix and suffix arrive together and are therefore set in one update: the inner call puts in
  // the prefix, and the outer one adds the suffix to that result. The switch for keeping the
  // default filter can be turned on only while a default filter is set.
  return (
    <ModalShell
      title={cardSettingsTitle(fieldLabelOf(card))}
      widthClass="max-w-md"
      unsaved={!holdsSameData(settings, card.settings)}
      onClose={onClose}
      footer={
        <>
          {refusal !== null && (
            <StatusText size="xs" role="status" className="mr-auto">
              {refusal}
            </StatusText>
          )}
          <Button variant="quiet" data-test="field-settings-cancel" onClick={onClose}>
            取消
          </Button>
          <Button data-test="field-settings-apply" onClick={apply}>
            套用
          </Button>
        </>
      }
    >
      <div ref={body} data-test="field-settings-dialog">
        <TabRail
          value="settings"
          onValueChange={() => {}}
          tabs={TABS}
          testPrefix="field-settings-tab"
          label={CARD_SETTINGS_WORDS.tabs}
        >
          <TabRailPanel value="settings">
            <div className="flex flex-col gap-5 pt-4">
              {takes('required') && (
                <RequiredSetting on={settings.required === true} onChange={changerOf('required')} />
              )}
              {takes('default_value') && (
                <DefaultValueSetting
                  builtin={builtin}
                  field={field}
                  tableId={tableId}
                  value={settings.default_value}
                  onChange={changerOf('default_value')}
                />
              )}
              {takes('default_filter') && (
                <div className="flex flex-col gap-3">
                  <DefaultFilterSetting
                    card={card}
                    tableId={tableId}
                    value={settings.default_filter}
                    onChange={changerOf('default_filter')}
                  />
                  <DefaultFilterSwitch
                    canTurnOn={settings.default_filter !== undefined}
                    on={settings.keeps_default_filter === true}
                    onChange={changerOf('keeps_default_filter')}
                  />
                </div>
              )}
              <AffixSettings
                type={field?.type ?? null}
                sides={settings}
                onChange={({ prefix, suffix }) =>
                  setSettings((held) =>
                    withCardSetting(withCardSetting(held, 'prefix', prefix), 'suffix', suffix),
                  )
                }
              />
            </div>
          </TabRailPanel>
        </TabRail>
      </div>
    </ModalShell>
  );
}

export interface RequiredSettingProps {
  on: boolean;
  onChange: (on: boolean) => void;
}

/**
 * Keeps no state of its own. The dialog passes `required === true`, so a field without this
 * setting shows the switch as off.
 */
export const RequiredSetting = ({ on, onChange }: RequiredSettingProps) => (
  <div data-test="field-settings-required-section">
    <SettingSwitch
      words={CARD_SETTINGS_WORDS.required}
      dataTest="field-settings-required"
      on={on}
      onChange={onChange}
    />
  </div>
);
