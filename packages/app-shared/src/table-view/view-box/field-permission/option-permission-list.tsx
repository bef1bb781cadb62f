/*
 * Shows a box for each choice of a field, with a switch between following the general rule and
 * having an own list of who may pick it. The permission state decides which of the two applies,
 * and the switch changes it through the store. The component keeps no state, so its parent has to
 * render it again after a change in the store.
 */
import { cn } from '@velmora/core/look/cn';
import {
  OPTION_COLOR_SWATCH_CLASSES,
  OPTION_COLOR_SWATCH_PLAIN,
} from '@velmora/core/custom-table/option-colors/option-color-looks';
import { optionColorOf } from '@velmora/core/custom-table/option-colors/option-colors';
import { noneWords } from '@velmora/core/async/read';
import { optionKeyOf, type FieldPermissionEntry } from '@velmora/core/table-view/field-lists';
import { optionListDraft } from '@velmora/hooks/table-view/settings-box/permission/field-list-draft';
import type { FieldPermissionStore } from '@velmora/hooks/table-view/settings-box/permission/field-permission-store';
import { GrantListPanel } from '../../../permission/grant-list-panel';
import { SettingSwitch } from '../setting-switch';
import type { FieldPermissionShown } from './field-permission-panel';

export interface OptionPermissionListProps {
  entry: Pick<FieldPermissionEntry, 'token' | 'options'>;
  /**
   * The switches here read `optionCurrent`, `mayManage` and `candidateStatus`. The other keys are
   * there for `optionListDraft`, which gets the whole object.
   */
  state: Pick<
    FieldPermissionShown,
    | 'optionCurrent'
    | 'mayManage'
    | 'kinds'
    | 'permissionsForOptions'
    | 'candidateStatus'
    | 'candidateKinds'
    | 'candidates'
  >;
  store: FieldPermissionStore;
}

/** Who may pick each choice of a 選項 field. */
export const OptionPermissionList = ({
  entry: { token, options = [] },
  state,
  store,
}: OptionPermissionListProps) => (
  <section data-test="option-permissions" className="flex flex-col gap-2">
    <h4 className="font-semibold">選項權限</h4>
    {options.map(({ id, name, color }) => {
      // The lists for the choices of all fields lie in one record, so the key is made from the
      // field and the choice. An own list that is empty still counts, and then nobody can pick the
      // choice.
      const hasOwnList = !!state.optionCurrent[optionKeyOf(token, id)];
      const { ownOption, followOption } = store.getState();
      // `optionColorOf` takes a record of colors by choice id, so a record for this one choice is
      // built: choice `a` with color `c` gives `{ a: c }`. A choice without a color passes null,
      // and the dot is plain whenever no swatch comes back.
      const swatch = optionColorOf({ option_colors: color === null ? null : { [id]: color } }, id);
      return (
        <div
          key={id}
          role="group"
          aria-label={name}
          data-test="option-permission"
          data-option-id={id}
          className="flex flex-col gap-3 rounded-md border border-line p-3"
        >
          <div className="flex items-center gap-2">
            <span
              aria-hidden
              className={cn(
                'size-3 shrink-0 rounded-full border',
                swatch ? OPTION_COLOR_SWATCH_CLASSES[swatch] : OPTION_COLOR_SWATCH_PLAIN,
              )}
            />
            <span className="min-w-0 flex-1 truncate">{name}</span>
            <SettingSwitch
              words="獨立設置選項權限"
              dataTest="option-permission-own-list"
              on={hasOwnList}
              disabled={!state.mayManage || (!hasOwnList && state.candidateStatus !== 'ready')}
              onChange={(on) => (on ? ownOption(token, id) : followOption(token, id))}
            />
          </div>
          {hasOwnList && (
            <GrantListPanel
              draft={optionListDraft(state, store, token, id)}
              emptyNote={noneWords('還沒有加入任何對象。沒有人能選這個選項，視圖擁有者也一樣。')}
            />
          )}
        </div>
      );
    })}
  </section>
);
