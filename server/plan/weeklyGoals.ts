// The planner's weekly goals. A student has one record for each week, which is identified by its Monday.
import { readWeeklyGoals, type WeeklyGoals } from '@/features/planner/weeklyGoals';
import { FirstDayInThisWeek, formatTime1 } from '@/utils/dateUtils';
import { calls, refuse, versioned, type Call } from '../call';
import { counted, kind, type Stored } from '../records';
import { sampleWeeklyGoals } from '../samples/planner/weeklyGoals';
import { validDate } from '../sentDates';

interface GoalsOfWeek extends Stored {
  userOpenid: string;
  weekStart: string;
  goals: WeeklyGoals;
}

/**
 * The index covers the two fields that askedWeek matches, so a student's week is found without
 * reading her other weeks.
 */
const weeklyGoals = counted(
  kind<GoalsOfWeek>('userWeeklyGoals', sampleWeeklyGoals, [['userOpenid', 'weekStart']]),
);

/**
 * Reading and saving share this key. Two dates of the same week lead to the same Monday, and so to
 * the same record.
 */
const askedWeek = (call: Call) => ({
  userOpenid: call.owner(),
  weekStart: formatTime1(FirstDayInThisWeek(validDate(call.sent.weekStart))),
});

export default calls({
  'GET /api/plan/userWeeklyGoals/getWeeklyGoalByOpenidAndDate': (call) => {
    const held = call.records(weeklyGoals).find(askedWeek(call));
    return held && { ...held, goals: versioned(held.goals) };
  },

  'POST /api/plan/userWeeklyGoals/saveOrUpdateWeeklyGoal': (call) => {
    const week = askedWeek(call);
    if (!call.has('goals')) refuse('周目标有误', 400);
    const held = call.records(weeklyGoals).find(week);
    // A week's first save has nothing to be outdated against. Later ones are checked against the
    // same versioned goals that the GET route sends.
    if (held) call.refuseOutdated(versioned(held.goals));
    return call.records(weeklyGoals).put(week, { ...week, goals: readWeeklyGoals(call.record('goals')) }).id;
  },
});
