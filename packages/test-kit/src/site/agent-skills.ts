export { SEEDED_SKILLS } from '../../../../practice-site/src/features/ai-agent/settings/skills/seeded-skills';
