import { HttpClient } from '@angular/common/http';
import { Inject, Injectable } from '@angular/core';

/** Sends requests to the marketplace's server. They use XMLHttpRequest, as in all pages made with Angular. */
@Injectable()
export class Server {
  runningUploads = 0;
  error = ''; // shown at the top of the page

  constructor(@Inject(HttpClient) private http) {}

  /** Returns the response. If the request fails, shows an error and returns undefined. */
  async send(method, address, body?) {
    this.error = '';
    try {
      return await this.http.request(method, address, { body }).toPromise();
    } catch ({ error }) {
      this.error = error?.error ?? 'Something went wrong. Try again later.';
    }
  }

  /** Uploads the file selected in the input, and returns its ID and name. */
  async upload(input) {
    const [file] = input.files;
    this.runningUploads += 1;
    const uploaded = await this.send('POST', `/api/files?name=${encodeURIComponent(file.name)}&place=${input.id}`, file);
    this.runningUploads -= 1;
    return uploaded;
  }
}
