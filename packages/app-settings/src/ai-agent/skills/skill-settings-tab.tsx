/*
 * Puts the skill tab together from the query of the skills, the row handling in `useRowTab` and
 * the two columns of `SettingsListPanel`. `SKILLS` tells `useRowTab` how to send requests and how
 * to update the cached list, and the binding that comes back drives the panel. The open row lives
 * in the navigation frame: the list and the buttons change it there, and the new page decides what
 * is shown.
 */
import type { AiAgentNavigator } from '@velmora/core/ai-agent/settings/lists/list-navigator';
import { SKILL_LIST_LOAD_FAILED } from '@velmora/core/ai-agent/settings/lists/list-words';
import {
  createAgentSkill,
  deleteAgentSkill,
  updateAgentSkill,
} from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { NEW_SKILL_TITLE } from '@velmora/core/ai-agent/settings/skills/skill-words';
import { readOf } from '@velmora/core/async/read';
import type { SkillTypes } from '@velmora/hooks/ai-agent/settings/skills/skill-draft-store';
import {
  dropSkill,
  lookAtSkillsAgain,
  markAgentSkillsStale,
  putSavedSkill,
  reloadAgentSkills,
  useAgentSkills,
} from '@velmora/hooks/ai-agent/settings/skills/use-agent-skills';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { SettingsListPanel, type SettingsListView } from '../settings-list-panel';
import { useRowTab, type RowList } from '../use-row-tab';
import { useSettingsListNavigation } from '../use-settings-list-navigation';
import { SkillList } from './skill-list';
import { SkillPanel } from './skill-panel';

/**
 * Defined outside the component, so that every render passes the same object.
 */
const SKILLS: RowList<SkillTypes, 'skill'> = {
  list: 'skill',
  requests: (http) => ({
    create: (payload) => createAgentSkill(http, payload),
    update: (id, payload, saved) => updateAgentSkill(http, id, payload, saved),
    remove: (id) => deleteAgentSkill(http, id),
    // The draft can still have spaces around the key, so ` patrol ` is named `/patrol`.
    nameOf: ({ key }) => `/${key.trim()}`,
  }),
  put: putSavedSkill,
  drop: dropSkill,
  markStale: markAgentSkillsStale,
  reload: reloadAgentSkills,
  lookAgain: lookAtSkillsAgain,
};

/** The 技能 tab: instructions that an agent gets when somebody uses their "/" command. */
export function SkillSettingsTab() {
  const navigation = useSettingsListNavigation('skill');
  return <SettingsListPanel view={useSkillTab(navigation.frame)} navigation={navigation} />;
}

function useSkillTab(frame: AiAgentNavigator): SettingsListView {
  // The query is enabled only while the skill tab is the open one.
  const query = useAgentSkills({ enabled: frame.page.tab === 'skill' });
  const { data: list, isFetching } = query;
  // Before the first answer there are no rows, and `canManage` is false, so no create button
  // appears before the site has allowed it.
  const skills = list?.data ?? [];
  const canManage = list?.can_manage ?? false;
  const binding = useRowTab(frame, SKILLS, skills, list?.new_skill_permissions);
  // The round button and the button in the panel share this function, so both open a new skill in
  // the same way.
  const create = () => frame.openNewRow('skill');

  return {
    list: (
      <SkillList
        skills={skills}
        projects={list?.projects ?? []}
        activeSkillId={frame.page.rowId}
        loading={isFetching}
        read={readOf(query, () => SKILL_LIST_LOAD_FAILED)}
        onSelect={({ id }) => frame.pickRow('skill', id)}
      />
    ),
    createButton: canManage && (
      <CreateRoundButton label={NEW_SKILL_TITLE} data-test="create-skill" onClick={create} />
    ),
    panel: (
      <SkillPanel
        binding={binding}
        canManage={canManage}
        onCreate={create}
        onCancelNew={() => frame.closeNewRow('skill')}
        onOpenMobileSidebar={frame.openMobileSidebar}
      />
    ),
  };
}
