// The rules of the two rankings, as rich text.

const heading = (text: string) => `<h3>${text}</h3>`;
const bold = (text: string) => `<p><strong>${text}</strong></p>`;
/**
 * Each argument becomes a paragraph of its own, joined without a separator. The text goes in
 * unescaped, so a less-than sign or an ampersand in a rule would be read as markup.
 */
const lines = (...texts: string[]) => texts.map((text) => `<p>${text}</p>`).join('');

/**
 * Both rankings use this line and the next one, so a change here alters both texts.
 */
const oneBadRating = '• 允许至多1次差评';
const settlement = '• 在手机端可发起审核结算，审核人员每月8号左右审核';

/**
 * Each ranking is joined into a single HTML string, and the array order is the reading order. The
 * amounts are only words: changing one here changes no calculation.
 */
export const ruleList = {
  simple: [
    heading('一、稿酬结构'),
    lines('基础稿酬+月度激励红包'),
    bold('基础稿酬'),
    lines('所有简批稿件：5元/篇', '• 每日更新排名'),
    bold('月度激励红包'),
    lines('• 前10名教师获得4-20元红包', '• 奖励于考试结束后统一整合进行发放'),
    heading('二、质量要求'),
    lines(oneBadRating, '• 累计2次差评：取消动态收益与Top10红包奖励', '• 累计3次及以上差评：暂停简批权限'),
    heading('三、提现说明'),
    lines(
      settlement,
      '• 提现金额 = 已批改稿件 × 基础稿酬单价',
      '注：基础薪资会根据提现系统发放，奖励红包会在考试结束后统一进行发放。',
    ),
  ].join(''),

  fine: [
    heading('一、稿酬结构'),
    lines('基础稿酬+变动收益+月度激励红包'),
    bold('基础稿酬'),
    lines('• 管综作文（论说文/论效文）：20元/篇'),
    bold('排名动态收益'),
    lines('• 进入前50%：稿酬提升至25元/篇', '提升规则适用于当月全部已批改稿件，不限篇数'),
    bold('月度Top10奖励'),
    lines(
      '• 当月精批总量排名前10名的教师可获得20-100元的红包奖励',
      '• 奖励金额浮动，于考试结束后统一整合进行发放',
    ),
    heading('二、质量要求'),
    lines(
      oneBadRating,
      '• 累计2次差评：取消当月所有提薪与Top10红包奖励',
      '• 累计3次及以上差评：暂停精批权限，终止合作',
    ),
    heading('三、提现说明'),
    lines(
      settlement,
      '• 提现金额 = 实际有效稿件数 × 基础稿酬单价',
      '注：1. 基础薪资会根据提现系统发放，奖励红包会在考试结束后统一进行发放。2. 英文批改不纳入排行榜',
    ),
  ].join(''),
};
