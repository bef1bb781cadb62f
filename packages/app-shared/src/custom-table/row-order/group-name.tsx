/*
 * Draws a group name in the form that its `naming.kind` asks for: plain words, a coloured pill, or
 * a picture with a name. The last form has no check of its own, so another kind must be handled
 * before it.
 */
import { cn } from '@velmora/core/look/cn';
import { optionPillClassOf } from '@velmora/core/custom-table/option-colors/option-colors';
import type { GroupNaming } from '@velmora/core/custom-table/row-grouping/row-group';
import { PILL_CLASS } from '@velmora/core/form/popup-look';
import { JdenticonAvatar } from '@velmora/ui/status/jdenticon-avatar';

/** The name of a Row Group, on every screen with groups. */
export function GroupName({ naming }: { naming: GroupNaming }) {
  if (naming.kind === 'words') return <span className="truncate">{naming.words}</span>;
  if (naming.kind === 'option') {
    const { words, colour } = naming;
    // The helper looks a colour up by option, so the single colour is wrapped in a map under its
    // own words. Null gives an empty map, which means no colour for this option.
    const pillClass = optionPillClassOf({ option_colors: colour === null ? {} : { [words]: colour } }, words);
    return <span className={cn(PILL_CLASS, pillClass)}>{words}</span>;
  }
  const { name, avatarUrl } = naming;
  return (
    <span className="inline-flex max-w-full min-w-0 items-center gap-1.5">
      {avatarUrl ? (
        <img src={avatarUrl} alt="" className="size-5 shrink-0 rounded-full object-cover" />
      ) : (
        <JdenticonAvatar name={name} size={20} className="size-5 shrink-0" />
      )}
      <span className="truncate">{name}</span>
    </span>
  );
}
