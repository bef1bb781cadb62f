export { SEEDED_CUSTOM_AGENTS } from '../../../../practice-site/src/features/custom-agents/seeded-agents';
