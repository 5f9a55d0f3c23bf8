import type { WebSocket } from 'ws';

interface VoicePatient {
  user_id: number;
  person_id: number;
  encntr_id: number;
  patient_name: string;
  patient_last_name: string;
}

/** What the app has sent in one exchange. */
interface VoiceExchange {
  patients: VoicePatient[];
  /** How many pieces of sound. */
  buffers: number;
  isStopped: boolean;
  isClosed: boolean;
  /** Sends a frame to the app. */
  say(frame: string): void;
  /** The connection breaks. */
  cut(): void;
}

/**
 * Stands for the server that understands spoken commands. It understands nothing: whatever is said, it answers in
 * turns "add a task" and "open the chart", for the first patient of the list.
 */
export class VoiceServer {
  readonly exchanges: VoiceExchange[] = [];
  /** False: a test answers itself. */
  answers = true;

  connect(socket: WebSocket): void {
    const exchange: VoiceExchange = {
      patients: [],
      buffers: 0,
      isStopped: false,
      isClosed: false,
      say: frame => socket.send(frame),
      cut: () => socket.terminate(),
    };
    this.exchanges.push(exchange);
    socket.on('close', () => {
      exchange.isClosed = true;
    });
    socket.on('message', data => this._hear(exchange, String(data)));
  }

  private _hear(exchange: VoiceExchange, frame: string): void {
    if (frame.startsWith('{')) exchange.patients = JSON.parse(frame).message;
    else if (frame === 'STOP') {
      exchange.isStopped = true;
      if (this.answers) exchange.say(this._understand(exchange.patients));
    } else exchange.buffers += 1;
  }

  private _understand([patient]: VoicePatient[]): string {
    if (!patient) return 'There is nobody on your list.';
    const { person_id, encntr_id } = patient;
    const command = this.exchanges.length % 2 ? 'ADD_TASK' : 'OPEN_CHART';
    const task = { taskText: 'Check the wound', taskDueDate: '', taskDueTime: '' };
    return JSON.stringify({ command, personID: String(person_id), encounterID: String(encntr_id), ...task });
  }
}
