import { visibleAscii } from '#shared/config/build-config';

/** The label that GB 45438-2025 asks for inside a file whose content a machine has made. */

export const AIGC_KEYS = [
  'Label',
  'ContentProducer',
  'ProduceID',
  'ReservedCode1',
  'ContentPropagator',
  'PropagateID',
  'ReservedCode2',
] as const;

const AIGC_LABEL_GENERATED = '1';
export const AIGC_PRODUCER_CODE_ENV = 'QUORVEL_AIGC_PRODUCER_CODE';

/** For the server, which puts it beside the files of an account's export. */
export const AIGC_EXPORT_NOTE =
  '本文件中标有 aiGenerated: true 的内容由人工智能生成，仅供参考；请勿删除或篡改 AIGC 与 aiGenerated 标识。';

export type AigcKey = (typeof AIGC_KEYS)[number];
export type AigcMetadata = Readonly<Record<AigcKey, string>>;

/** We hand on only what we have made ourselves, so producer and propagator are the same. */
export function aigcFields(producer: string, produceId: string): AigcMetadata {
  return {
    Label: AIGC_LABEL_GENERATED,
    ContentProducer: producer,
    ProduceID: produceId,
    ReservedCode1: '',
    ContentPropagator: producer,
    PropagateID: produceId,
    ReservedCode2: '',
  };
}

let hasWarned = false;

/** The label of a JSON export. Never fails: a value that a label can't hold is left empty. */
export function aigcMetadata(produceId = '', producerCode = ''): AigcMetadata {
  const producer = visibleAscii(producerCode);
  if (!producer && !hasWarned) {
    hasWarned = true;
    console.error(
      `[aigc] ${AIGC_PRODUCER_CODE_ENV} 未配置或不合格，导出文件的 AIGC ContentProducer 为空`,
    );
  }
  return aigcFields(producer, visibleAscii(produceId));
}

/** The form that a company's producer code has. Dormant: a label doesn't insist on it. */
export function isUnifiedSocialCreditCode(value: unknown): boolean {
  return typeof value === 'string' && /^[0-9A-HJ-NP-RTUWXY]{18}$/.test(value);
}
