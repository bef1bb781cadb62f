import { FIELD_SETTINGS_WORDS } from '@velmora/core/custom-table/field-editor/field-settings-words';
import { withOptionMoved } from '@velmora/core/custom-table/field-editor/option-list';
import { optionColorOf } from '@velmora/core/custom-table/option-colors/option-colors';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useOptionDraft } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { useDragList } from '@velmora/ui/drag/use-drag-list';
import { MoreButton } from '@velmora/ui/form/more-button';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useDrawnCount } from '@velmora/ui/form/use-drawn-count';
import { useCallback, useRef, useState } from 'react';
import { FieldSettingRow } from '../field-setting-row';
import type { SettingsPanelProps } from '../settings-panel-props';
import { OptionRow, type EditOptions } from './option-row';

const { options: title, addOption, optionHint } = FIELD_SETTINGS_WORDS;

/**
 * The choices of a 選項 field. Of a long list, only the first and the new ones are shown. The text for a new choice is
 * stored in the field list, so that it is kept if the type is changed and changed back.
 */
export function FieldOptionsSettings({ store, fieldKey, draft, readonly }: SettingsPanelProps) {
  const newOption = useOptionDraft(store, fieldKey);
  const add = () => store.getState().addOption(fieldKey);
  // This stays the same function, so that typing a new choice does not render the existing ones.
  const edit = useCallback<EditOptions>(
    (change) => store.getState().editOptions(fieldKey, change),
    [store, fieldKey],
  );
  const options = draft.options ?? [];
  const { drawnCount, drawMore } = useDrawnCount(options.length);
  const [idsAtFirst] = useState(() => new Set(options.map(({ id }) => id)));
  const isDrawn = (id: string, index: number) => index < drawnCount || !idsAtFirst.has(id);
  const leftCount = options.filter(({ id }, index) => !isDrawn(id, index)).length;
  const addLine = useRef<HTMLInputElement>(null);
  // The button that removes a choice is unmounted with it. After one was added, the person goes on with the next.
  const focusAddLine = useCallback(() => addLine.current?.focus({ preventScroll: true }), []);
  // This list is inside a card that can be dragged too, so their drags must be kept apart.
  const drag = useDragList(
    { nested: true, onDrop: (from, to) => edit((list) => withOptionMoved(list, from, to)) },
    options.map(({ id }) => id),
  );

  return (
    <FieldSettingRow title={title} align="start">
      <div className="flex w-full min-w-0 flex-col gap-2">
        {options.length > 0 && (
          <ul
            aria-label={title}
            className="flex flex-col gap-1.5"
            onDragOver={drag.overGap}
            onDrop={drag.drop}
          >
            {options.map(
              (option, index) =>
                isDrawn(option.id, index) && (
                  <OptionRow
                    key={option.id}
                    option={option}
                    index={index}
                    count={options.length}
                    color={optionColorOf(draft, option.id)}
                    readonly={readonly}
                    drag={drag}
                    onEdit={edit}
                    onRemoved={focusAddLine}
                  />
                ),
            )}
          </ul>
        )}
        {leftCount > 0 && <MoreButton left={leftCount} onPress={drawMore} />}
        <div className="flex flex-wrap items-center gap-2">
          <TextInput
            ref={addLine}
            aria-label={addOption}
            placeholder={optionHint}
            value={newOption}
            onChange={(typed) => store.getState().setOptionDraft(fieldKey, String(typed))}
            onKeyDown={(event) => {
              if (event.key !== 'Enter') return;
              event.preventDefault();
              if (!isImeKey(event.nativeEvent)) add();
            }}
            className="w-auto min-w-40 flex-1"
          />
          <Button
            variant="outline"
            onClick={() => {
              add();
              focusAddLine();
            }}
          >
            <Icon name="plus" />
            {addOption}
          </Button>
        </div>
      </div>
    </FieldSettingRow>
  );
}
