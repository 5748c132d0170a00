import { wordFinder } from './words';

const findPurposes = wordFinder({
  estimate: `
    约 大约 预计 左右 大概 时长 用时 历时 聊 持续 全程 整体 每人 上下 分钟的面试 分钟的电话 分钟的视频
    分钟_interview 分钟_video 分钟_phone 分钟_call duration last about around`,
  other: `
    试讲 步行 过来 路程 车程 驾车 骑行 地铁 公交 距离 提前 早到 迟到
    介绍 阅读 准备 休息 等待 等候 内 后 前 浮动 误差 延迟 推迟 延后 晚到`,
  nothing: `
    预约 邀约 约您 约你 约在 约定 约个 约好 约了 已约 续约 约见 约面 内容 后端 后台 前端 前台`,
});

/** What a sentence tells of these takes a time of its own. */
const OTHER_PART =
  /测评|测试|笔试|试[连音]|[程试答例法]题|作答|汇报|还有|另有|后续|随后|之后[会有还]|最后一/;

/** How long the interview takes, in minutes. Nothing where the text gives several lengths. */
export function statedLength(text: string): number | undefined {
  const sentences = text.split(/[。;!?\n]/).filter((sentence) => !OTHER_PART.test(sentence));
  const lengths = sentences
    .join()
    .split(/[,()]/)
    .flatMap((clause) => {
      const [, minutes] = /(\d+)分钟/.exec(clause) ?? [];
      const purposes = findPurposes(clause).map(({ meaning }) => meaning);
      const isEstimate = purposes.includes('estimate') || clause.trim() === `${minutes}分钟`;
      return minutes && isEstimate && !purposes.includes('other') ? [Number(minutes)] : [];
    });
  return new Set(lengths).size === 1 ? lengths[0] : undefined;
}
