// The text of the manual that the essay form links to.
import type { Paragraph } from '../../files/pdf';

/**
 * The keys are printed as headings in the order written here. A key that is a plain whole number
 * would jump to the front.
 */
const chapters = {
  '一、精批与简批': [
    '精批：老师逐句修改全文，给出总评和分数。可以指定老师，也可以交给系统分配。中文和英文分别计次。',
    '简批：老师给出总评和分数，可以只上传图片。老师接单前，在“查看作业”里向左滑动即可撤销，次数退回。',
  ],
  '二、上传作业': [
    '1. 选择批改方式、类型、题目年份和题目类型。',
    '2. 上传题目或答题纸的照片，最多 4 张。',
    '3. 输入作文，或用“图片转文本”识别手写稿，并核对识别结果。',
    '4. 点击“上传作业”，成功后扣除 1 次。',
  ],
  '三、查看结果': [
    '作业依次经过“未批改”“审核中”“已批改”。审核通过后您会收到通知，可以查看批改、下载 PDF，并给老师打分。',
  ],
  '四、修改提交': ['精批作业可以在原文立意和结构的基础上修改后再次提交，不另扣次数。历次批改都会保留。'],
};

/**
 * Flattens the chapters into one list, each heading directly followed by its paragraphs, which set
 * no size of their own.
 */
export const manual: Paragraph[] = [
  { text: '写作批改使用手册', size: 18 },
  ...Object.entries(chapters).flatMap(([title, texts]) => [
    { text: title, size: 14, gap: 18 },
    ...texts.map((text) => ({ text })),
  ]),
];
