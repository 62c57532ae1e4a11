// Journeys load this file into the service's process to move its clock forward. Each message from the parent process
// is a number of milliseconds to skip, and is answered when the clock has moved.
const realNow = Date.now;
let skipped = 0;

Date.now = () => realNow() + skipped;

process.on('message', (milliseconds) => {
  skipped += milliseconds;
  process.send('skipped');
});
