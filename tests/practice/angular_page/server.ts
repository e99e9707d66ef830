import { HttpClient } from '@angular/common/http';
import { Inject, Injectable } from '@angular/core';
import { MatSnackBar } from '@angular/material/snack-bar';
import { delay, settings } from '/site/page.js';
import { textFor, UserError } from '/site/script_errors.js';
import { uploadArtwork } from '/site/uploads.js';

/** Sends requests to the marketplace's server. They use XMLHttpRequest, as in all pages made with Angular. */
@Injectable()
export class Server {
  runningUploads = 0;
  error = ''; // shown at the top of the page

  constructor(@Inject(HttpClient) private http, @Inject(MatSnackBar) private messages) {}

  /** Returns the response. If the request fails, shows an error and returns undefined. */
  async send(method, address, body?) {
    this.error = '';
    try {
      return await this.http.request(method, address, { body }).toPromise();
    } catch ({ error }) {
      this.error = error?.error ?? 'Something went wrong. Try again later.';
    }
  }

  /** Uploads the file selected in the input, and passes its ID and name to `setArtwork`. */
  async upload(input, setArtwork) {
    const [file] = input.files;
    const address = `/api/files?name=${encodeURIComponent(file.name)}&place=${input.id}`;
    const send = async (fault) => {
      const uploaded = await this.send('POST', `${address}&fault=${fault}`, file);
      if (!uploaded) throw new UserError(this.error);
      return uploaded;
    };
    const duration = settings.artwork_message_time;
    this.runningUploads += 1;
    try {
      const message = await uploadArtwork(input, send, setArtwork);
      if (message) this.messages.open(message, 'Dismiss', { duration });
    } catch (error) {
      this.error = textFor(error);
      if (duration > 0) delay(duration).then(() => (this.error = ''));
    }
    this.runningUploads -= 1;
  }
}
