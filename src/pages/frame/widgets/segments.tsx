import { Segmented, type SegmentedProps } from 'antd';

/** One of two to four. The kit makes the group a Tab stop too, beside the radio button in it. */
export function Segments<Value>(props: SegmentedProps<Value>) {
  return <Segmented<Value> {...props} tabIndex={undefined} />;
}
