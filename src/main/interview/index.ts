export {
  fileNativeEndJournal,
  type NativeEndIntent,
  type NativeEndJournal,
  normalizeNativeEndBase,
} from './native-end-journal';
export { askBriefly, type ShortReply } from './short-reply';
