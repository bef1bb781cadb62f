export {
  sampleEndpoints,
  SAMPLES_PATH,
  type Sample,
} from '../../../../practice-site/src/features/samples/sample-endpoints';
