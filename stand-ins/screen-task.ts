/** What the interviewer has put on the screen: the shell shows it, and the server recognises it. */
export const SCREEN_TASK = {
  title: '两数之和',
  statement: '给定整数数组 nums 和目标值 target，返回和为 target 的两个数的下标。',
  example: '输入：nums = [2, 7, 11, 15], target = 9\n输出：[0, 1]\n解释：nums[0] + nums[1] = 9',
  editor: 'def two_sum(nums, target):\n    # 在这里写下你的解法\n    pass',
  nextQuestion: '如何保证支付接口的幂等？',
};

export const SCREEN_QUESTION = `${SCREEN_TASK.title}：${SCREEN_TASK.statement}`;
