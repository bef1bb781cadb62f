export { SEEDED_SKILLS } from '../../../../practice-site/src/features/agent-skills/seeded-skills';
