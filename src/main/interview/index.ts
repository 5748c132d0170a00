export {
  fileNativeEndJournal,
  type NativeEndIntent,
  type NativeEndJournal,
  normalizeNativeEndBase,
} from './native-end-journal';
