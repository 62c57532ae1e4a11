// What the administrator changes in the back office reaches the student's phone.
import { expect, it } from 'vitest';
import { administrator } from './browser';
import { expectAccessible, openPage, tap, untilStill, visit } from './journey';

/**
 * Signs in with the bare number, while the staff's forms take it with qrv appended:
 * 13800000101qrv.
 */
const newcomer = '13800000101';

it('gives a new student a course and the study supervisor, and closes the membership again', async () => {
  // Both phones are open before anything is granted, so the student's page has to be reloaded to
  // show the course.
  const [office, student] = await Promise.all([
    visit('/pages/systemBg/courseCheck/courseCheck', {
      signedIn: administrator,
      screen: { width: 360, height: 740 },
    }),
    visit('/pages/teach/myCourse/myCourse', { signedIn: newcomer }),
  ]);
  const { page } = office;

  await tap(page, '添加用户', '选择课程', '写作两篇文章一起练');
  await page.getByLabel('用户', { exact: true }).fill(`${newcomer}qrv`);
  await expectAccessible(office);
  await tap(page, '确认');
  await page.getByText(`用户：${newcomer}qrv`).waitFor();

  await student.page.reload();
  await student.page.getByText('写作两篇文章一起练').tap();
  await student.page.waitForURL(/classroomDetail/);

  await openPage(page, '/pages/systemBg/AISupervisorUser/AISupervisorUser');
  await tap(page, '新增会员', /选择绑定的课程/, /管综逻辑基础班/);
  await page.getByLabel('用户 openid').fill(`${newcomer}qrv`);
  await tap(page, '确认新增');
  const card = page.getByRole('article', { name: `${newcomer}qrv` });
  await card.getByText('会员中').waitFor();
  await expectAccessible(office);

  // An open membership offers the way to the questions; after it is closed, the same page invites
  // the student to learn more instead.
  await openPage(student.page, '/pages/AILearningAssistant/index/index');
  await student.page.getByText('进入答题').waitFor();

  // The card may still be moving after the form has closed, and a tap could miss its button.
  await untilStill(page);
  await card.getByRole('button', { name: '关闭会员' }).tap();
  await tap(page, '确定');
  await card.getByText('已关闭').waitFor();
  await student.page.reload();
  await student.page.getByText('点击了解更多').waitFor();
});

it('lets two members of staff correct one enrolment, and neither undoes the other', async () => {
  const row = '操作：13800000113qrv 管综数学真题精讲';
  // Each call is a visit of its own, with the same enrolment open for editing.
  const openDialog = async () => {
    const phone = await visit('/pages/systemBg/courseCheck/courseCheck', { signedIn: administrator });
    await tap(phone.page, row);
    return phone;
  };
  // Both dialogs open before either is saved, so the office goes on working with values that the
  // colleague then replaces.
  const office = await openDialog();
  const colleague = await openDialog();
  await colleague.page.getByLabel('用户', { exact: true }).fill('13800000124qrv');
  await colleague.page.getByLabel('备注').fill('报名时填错账号');
  await tap(colleague.page, '修改');
  await colleague.page.getByText('修改成功').waitFor();

  const { page } = office;
  const remark = page.getByLabel('备注');
  await remark.fill('教材已寄出');
  await untilStill(page);
  // Near the top of the screen, outside the dialog. With a remark typed but not saved, this asks
  // before closing, and the next step chooses to go on editing.
  await page.touchscreen.tap(195, 20);
  await tap(page, '继续编辑', '修改');
  // The save is held back because the enrolment has changed since the dialog opened.
  await page.getByText('请确认后再操作').waitFor();
  // The field now holds the colleague's remark. The one typed here is kept aside, and 查看 shows it.
  expect(await remark.inputValue()).toBe('报名时填错账号');
  await tap(page, '查看');
  await page.getByText('教材已寄出').waitFor();
  await expectAccessible(office);
  // Swaps the two remarks, so that the second save sends the one typed here.
  await tap(page, '互换', '修改');
  await page.getByText('修改成功').waitFor();

  // The row carries the colleague's account, 124 instead of 113, and the dialog the office's
  // remark: both corrections have lasted.
  await tap(page, '操作：13800000124qrv 管综数学真题精讲');
  expect(await remark.inputValue()).toBe('教材已寄出');
});
