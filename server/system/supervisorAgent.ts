// The study supervisor's agent, which writes the analysis of a placement test and the annual plan.
import { calls } from '../call';
import { activeMember } from '../plan/supervisor/members';
import { analysisText, annualPlanText, readAssessment, readLevels } from '../plan/supervisor/texts';

export default calls({
  // Both templates have the same `type`. Only the request for an annual plan has `overall_level`.
  'POST /api/aiSupervisorAgent/learnAssessmentAgent': (call) => {
    const { subjectDaos } = activeMember(call);
    const template = call.record('templateDao');
    return 'overall_level' in template
      ? annualPlanText(readLevels(template), subjectDaos, call.now)
      : analysisText(readAssessment(template));
  },
});
